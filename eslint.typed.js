import vue from 'eslint-plugin-vue'
import vueParser from 'vue-eslint-parser'
import { defineConfig } from 'eslint/config'
import ts from 'typescript-eslint'
export default defineConfig(
  vue.configs['flat/base'],
  { files: ['src/**/*.ts','src/**/*.vue','sandbox/**/*.ts'], ignores:['**/*.test.ts'],
    plugins: { '@typescript-eslint': ts.plugin },
    languageOptions: { parserOptions: { parser: ts.parser, projectService: true, extraFileExtensions: ['.vue'] } },
    linterOptions: { reportUnusedDisableDirectives: 'off' },
    rules: { '@typescript-eslint/no-unnecessary-condition': 'error' } },
  { files: ['**/*.ts'], languageOptions: { parser: ts.parser } },
)
