import type { RecognitionCallbacks, RecognitionResult, SpeechRecognition } from './services.ts';

/** A speech recognition that reports what the test has it hear. */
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
  return { recognition, hear: (result: RecognitionResult) => callbacks?.onRecognitionText(result) };
}
