/** The app's one player for background audio, which plays on as pages change. Its `title` names what is playing. */
export const backgroundAudioManager = new Audio()
