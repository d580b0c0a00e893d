/*
 * Turns one message of the voice server into a partial result, a final result or an error result,
 * and throws for anything that can't be read as one of them.
 */
import { isObject } from '../messages.ts';
import type { RecognitionResult, VoiceMessage } from '../services.ts';

/**
 * An object without `event` is refused only if it has a `code`: {"code":500} is an error report,
 * but {} passes and ends up as RecognitionNoSpeechTimeout.
 */
const isVoiceMessage = (value: unknown): value is VoiceMessage =>
  isObject(value) && ('event' in value || !('code' in value));

/** Reads what the voice server sent. Throws when it is no result. */
export function readVoiceMessage(data: unknown): RecognitionResult & { readonly message: VoiceMessage } {
  const message: unknown = JSON.parse(String(data));
  if (!isVoiceMessage(message)) throw new Error('The voice server reported an error', { cause: message });
  const { event, nbest, requestId = '', resultCode } = message;
  const utterance = nbest?.[0]?.utterance;
  if (event === 'partialResult') {
    if (utterance === undefined) throw new Error('The voice server heard something, but not what');
    return { requestId, type: 'partial', text: utterance, message };
  }
  if (utterance !== undefined) return { requestId, type: 'final', text: utterance, message };
  const text = resultCode ? 'RecognitionTooMuchSpeechTimeout' : 'RecognitionNoSpeechTimeout';
  return { requestId, type: 'error', text, message };
}
