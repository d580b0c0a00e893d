/*
 * Speaks through the browser's `speechSynthesis`, which the whole page shares, so the speaker
 * keeps no state of its own. `startSpeech` ties it to a signal: an abort cancels the speech and
 * removes the click and "pagehide" listeners.
 */
import { listen } from '../listen.ts';
import type { Speaker, SpokenText } from './index.ts';

class BrowserSpeaker implements Speaker {
  get isSpeaking(): boolean {
    return speechSynthesis.speaking;
  }

  get isPaused(): boolean {
    return speechSynthesis.paused;
  }

  getVoices(): readonly SpeechSynthesisVoice[] {
    return speechSynthesis.getVoices();
  }

  onVoicesChange(listener: () => void): () => void {
    return listen(speechSynthesis, 'voiceschanged', listener);
  }

  speak({ text, voice, pitch, rate, volume }: SpokenText): void {
    const utterance = new SpeechSynthesisUtterance(text);
    // The browser accepts only its own voice objects here, so the voice is looked up by language
    // and name. Without a match, null lets the browser choose one for `lang`.
    utterance.voice = this.getVoices().find(({ lang, name }) => lang === voice.lang && name === voice.name) ?? null;
    utterance.lang = voice.lang;
    Object.assign(utterance, { pitch, rate, volume });
    speechSynthesis.speak(utterance);
  }

  cancel(): void {
    speechSynthesis.cancel();
  }

  pause(): void {
    speechSynthesis.pause();
  }

  resume(): void {
    speechSynthesis.resume();
  }
}

export function startSpeech(signal: AbortSignal): Speaker {
  signal.throwIfAborted();
  const speaker = new BrowserSpeaker();
  // Browsers keep a page silent unless it has spoken during a click.
  const enableSpeech = () => {
    speechSynthesis.cancel();
    speechSynthesis.resume();
    speechSynthesis.speak(new SpeechSynthesisUtterance(' '));
  };
  document.addEventListener('click', enableSpeech, { once: true, signal });
  // `cancel` can be passed without its object only because it doesn't use `this`.
  addEventListener('pagehide', speaker.cancel, { signal });
  signal.addEventListener('abort', speaker.cancel);
  return speaker;
}
