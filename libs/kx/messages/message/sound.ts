import { Logger } from '../../kernel/logger.ts';

/** Shared by all messages, because browsers allow only a few for each page. */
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

/**
 * Plays a short beep for "defaults", or the sound at a URL. Failures are only logged, because the message is useful
 * without its sound.
 */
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
