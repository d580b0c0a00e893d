import type { RecognitionCallbacks, RecognitionResult, SpeechRecognition } from './services.ts';

/** Creates a speech recognition whose results the test provides. */
export function createTestRecognition() {
  let callbacks: RecognitionCallbacks | undefined;
  const recognition: SpeechRecognition = {
    setAddress() {},
    setLocale() {},
    async startRecognition(given) {
      callbacks = given;
    },
    async stopRecognition() {},
  };
  return { recognition, emitResult: (result: RecognitionResult) => callbacks?.onRecognitionText(result) };
}
