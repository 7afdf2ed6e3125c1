/** The app's one background player; it plays on as pages change. Its `title` names the item. */
export const backgroundAudioManager = new Audio()
