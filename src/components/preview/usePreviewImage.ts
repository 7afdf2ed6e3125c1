import {
  computed,
  onScopeDispose,
  reactive,
  ref,
  shallowRef,
  toValue,
  watch,
  type MaybeRefOrGetter,
} from 'vue'
import { missingPictures, fullPictureOf, withServerAddresses } from '@/common/pictures/outgoingPictures'
import { useLayer } from '@/composables/useLayer'
import { msg } from '@/runtime/toast'
import { usePatientsStore } from '@/store/patients'
import { rotated } from './rotation'

interface PreviewOptions {
  /** False if nothing may be saved: then a long press opens no menu either. */
  saveBtn?: boolean
  /** False hides the buttons that turn the picture. */
  rotateBtn?: boolean
  /** Whether the host has more pictures; `onNext` then asks for them five before the end. */
  next_page?: MaybeRefOrGetter<boolean>
  onNext?: () => void
  /** Called with the position of the picture on the screen. */
  onShow?: (position: number) => unknown
  /** Shows a spinner by the counter while the host fetches them. */
  loading?: MaybeRefOrGetter<boolean>
}

const LOOK_AHEAD = 5

/** The full-screen picture viewer: `const preview = usePreviewImage()`, then `preview.open(urls, url)`. */
export function usePreviewImage(options: PreviewOptions = {}) {
  const layer = useLayer(() => import('./PreviewImage.vue'))
  const patients = usePatientsStore()
  const source = shallowRef<() => readonly string[]>(() => [])
  const imgList = computed(() => source.value())
  // Kept here, so that a picture stays turned for the next opening without touching the host's data.
  const turned = reactive(new Map<string, string>())
  const imgs = computed(() => imgList.value.map((address) => turned.get(address) ?? fullPictureOf(address)))
  const show = ref(false)
  const index = ref(0)
  const checkQr = ref(false)
  let interval = 300

  function moveTo(position: number) {
    index.value = position
    options.onShow?.(position)
    const nearEnd = position > 0 && position === imgs.value.length - LOOK_AHEAD
    if (nearEnd && toValue(options.next_page)) options.onNext?.()
  }

  /** Moves as a swipe does, which also looks for QR codes in the picture; `open` alone does not. */
  function swiperChange(position = index.value) {
    checkQr.value = true
    if (position !== index.value) moveTo(position)
  }

  function rotate(direction: 'left' | 'right') {
    const address = imgList.value[index.value]
    if (!address) return
    // The object store turns it.
    if (missingPictures(address).length) return msg('图片上传后才能旋转')
    turned.set(address, rotated(turned.get(address) ?? withServerAddresses(address), direction))
  }

  function close() {
    show.value = false
    interval = 1000
    layer.hide()
  }

  /** Opens on an address or a position. Give a ref or getter for a list that grows while it is open. */
  function open(pictures: MaybeRefOrGetter<readonly string[]>, target: string | number = 0) {
    const list = toValue(pictures)
    const first = typeof target === 'number' ? (list[target] ?? list[0]) : target
    if (!first) return console.warn('previewImage:打开参数无效')
    const listed = list.includes(first)
    if (!listed) console.warn('previewImage:未在图片地址数组中找到传入的图片，已为你自动打开单张预览模式')
    source.value = () => (listed ? toValue(pictures) : [first])
    checkQr.value = false
    show.value = true
    // The same address may be listed twice, so a given position is taken as it is.
    moveTo(typeof target === 'number' && list[target] ? target : imgList.value.indexOf(first))
    void layer.show(() => ({
      imgs: imgs.value,
      index: index.value,
      checkQr: checkQr.value,
      interval,
      saveBtn: options.saveBtn ?? true,
      rotateBtn: options.rotateBtn ?? true,
      loading: toValue(options.loading),
      onChange: swiperChange,
      onRotate: rotate,
      onClose: close,
    }))
  }

  watch(show, (shown) => patients.setImageShow(shown), { flush: 'sync' })
  onScopeDispose(() => show.value && patients.setImageShow(false))

  return { open, close, swiperChange }
}
