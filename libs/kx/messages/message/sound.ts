import { Logger } from '../../kernel/logger.ts';

/** Browsers allow a page only a few. */
let audioContext: AudioContext | undefined;

function beep(): void {
  if (typeof AudioContext === 'undefined') {
    Logger.info('Kestrix kx-message: Failed to play default sound as the browser does not support Web Audio API');
    return;
  }
  audioContext ??= new AudioContext();
  const gain = audioContext.createGain();
  gain.connect(audioContext.destination);
  const oscillator = audioContext.createOscillator();
  oscillator.connect(gain);
  oscillator.start();
  oscillator.stop(audioContext.currentTime + 0.01);
}

/** Plays "defaults", a short beep, or what is found at an address. A message without its sound is still a message. */
export function playSound(sound: string): void {
  if (sound === 'defaults') {
    try {
      beep();
    } catch (error) {
      Logger.info(`Kestrix kx-message: Failed to play default sound. Error: ${error}`);
    }
    return;
  }
  const audio = new Audio();
  const options = { once: true };
  audio.addEventListener(
    'error',
    () => Logger.info(`Kestrix kx-message: Failed to load media from URL in message.sound='${sound}'.`),
    options,
  );
  audio.src = sound;
  audio.play().catch((error) => {
    Logger.info(`Kestrix kx-message: Failed to play specified sound: '${sound}'. Error: ${error}`);
  });
}
