// The least that any app on these libraries costs: an empty page on Vue, Pinia and six Vant components.
import { createPinia, defineStore } from 'pinia'
import { Button, Cell, Field, List, NavBar, Popup } from 'vant'
import { createApp, h } from 'vue'
// Loads all styles of the Vant components, as Vant ships them. The app's own build leaves out styles that it never
// needs.
import 'vant/es/nav-bar/style/index.mjs'

const useStore = defineStore('floor', { state: () => ({ title: '主页' }) })

const Page = () =>
  h('main', { 'data-route': 'floor', 'data-top': '' }, [
    h(NavBar, { title: useStore().title }),
    h(List, { finished: true }, () => [h(Cell, { title: '患者' }), h(Field, { label: '姓名' })]),
    h(Button, () => '确定'),
    h(Popup),
  ])

createApp(Page).use(createPinia()).mount('#app')
