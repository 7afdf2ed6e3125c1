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
import { pendingPictures, fullPictureOf, withServerAddresses } from '@/common/pictures/outgoingPictures'
import { useLayer } from '@/composables/useLayer'
import { msg } from '@/runtime/toast'
import { usePatientsStore } from '@/store/patients'
import { rotated } from './rotation'

interface PreviewOptions {
  /** Whether the pictures may be saved to the phone. If nothing may be saved, a long press opens no menu either. */
  saveBtn?: boolean
  /** Whether there are buttons that turn the picture. */
  rotateBtn?: boolean
  /** Whether the host has more pictures; `onNext` then asks for them five before the end. */
  next_page?: MaybeRefOrGetter<boolean>
  onNext?: () => void
  /** Called with the position of the picture on the screen. */
  onShow?: (position: number) => unknown
  /** Whether a spinner shows by the counter, while the host fetches more pictures. */
  loading?: MaybeRefOrGetter<boolean>
}

const LOOK_AHEAD = 5

/** The full-screen picture viewer: `const preview = usePreviewImage()`, then `preview.open(urls, url)`. */
export function usePreviewImage(options: PreviewOptions = {}) {
  const layer = useLayer(() => import('./PreviewImage.vue'))
  const patients = usePatientsStore()
  const source = shallowRef<() => readonly string[]>(() => [])
  const imgList = computed(() => source.value())
  // The new addresses of turned pictures. A picture so stays turned for the next opening, and the host's data stay as
  // they are.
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

  /** Shows the picture at a position as a swipe does, which also looks for QR codes in it; `open` alone does not. */
  function swiperChange(position = index.value) {
    checkQr.value = true
    if (position !== index.value) moveTo(position)
  }

  function rotate(direction: 'left' | 'right') {
    const address = imgList.value[index.value]
    if (!address) return
    // Only an uploaded picture can be turned, since the object store does it.
    if (pendingPictures(address).length) return msg('图片上传后才能旋转')
    turned.set(address, rotated(turned.get(address) ?? withServerAddresses(address), direction))
  }

  function close() {
    show.value = false
    interval = 1000
    layer.hide()
  }

  /**
   * Opens the viewer on an address or a position. Give a ref or getter for a list that grows while the viewer is open.
   */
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
