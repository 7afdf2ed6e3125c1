import './pdfFunctions'
import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
import workerUrl from './pdfWorker?worker&url'

GlobalWorkerOptions.workerSrc = workerUrl

const FILES = new URL(import.meta.env.DEV ? '/node_modules/pdfjs-dist/' : 'pdf/', document.baseURI).href

/** Starts reading a PDF file. The caller destroys the task, and its worker with it. */
export const readPdf = (data: ArrayBuffer) =>
  getDocument({
    data,
    cMapUrl: `${FILES}cmaps/`,
    standardFontDataUrl: `${FILES}standard_fonts/`,
    wasmUrl: `${FILES}wasm/`,
  })
