/*
 * Stands in for real speech recognition by keeping the callbacks of the latest start, through
 * which a test emits results.
 */
import type { RecognitionCallbacks, RecognitionResult, SpeechRecognition } from './services.ts';

/** Creates a speech recognition whose results the test provides. */
export function createTestRecognition() {
  let callbacks: RecognitionCallbacks | undefined;
  const recognition: SpeechRecognition = {
    setAddress() {},
    setLocale() {},
    async startRecognition(newCallbacks) {
      callbacks = newCallbacks;
    },
    async stopRecognition() {},
  };
  // Results emitted before the first start are dropped; stopping keeps the callbacks.
  return { recognition, emitResult: (result: RecognitionResult) => callbacks?.onRecognitionText(result) };
}
