/*
 * Checks `VoiceInput` with hand-made clients. In the first test, the client hands its callbacks to
 * the test, which thus decides when speech arrives or the service closes. The second keeps the
 * stopping of a recording pending.
 */
import type { VoiceMessage, WebSDK } from 'bot';
import { expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { VoiceInput } from './voiceInput.ts';

useOfflineApp();

it('shows recognized speech, sends it when the user is done, and stops when nothing is recognized', async () => {
  // Collects texts and calls in one list, so that their order is checked, too.
  const texts: string[] = [];
  let emitMessage: (message: VoiceMessage | undefined) => void = () => {};
  let closeService = () => {};
  const client: Pick<WebSDK, 'startVoiceRecording' | 'stopVoiceRecording'> = {
    startVoiceRecording: async (onSpeech, onState) => {
      emitMessage = onSpeech;
      closeService = () => onState(3);
    },
    stopVoiceRecording: async () => void texts.push('stopped'),
  };
  const voice = new VoiceInput(
    { client },
    (text) => texts.push(text),
    () => texts.push('sent'),
    () => texts.push('deaf'),
  );
  const createGuesses = (...scores: readonly number[]) =>
    scores.map((score, index) => ({ utterance: `guess ${index}`, score }));

  await voice.startVoiceRecording();
  // The highest score wins, and the first one among equals: of 0.2, 0.7 and 0.7, that is guess 1.
  emitMessage({ event: 'partialResult', nbest: createGuesses(0.2, 0.7, 0.7) });
  emitMessage({ event: 'finalResult', nbest: createGuesses(0.9, 0.1) });
  // Has no effect, because the first final result has already ended the recording.
  emitMessage({ event: 'finalResult', nbest: createGuesses(0.9) });
  expect(texts.splice(0)).toEqual(['guess 1', 'guess 0', 'stopped', 'sent']);

  await voice.startVoiceRecording();
  emitMessage({ event: 'finalResult', nbest: [] });
  // Without guesses, the recording stops, but nothing is sent.
  expect(texts).toEqual(['stopped']);
  await voice.startVoiceRecording();
  closeService();
  expect(voice.isRecording.peek()).toBe(false);
});

it('starts the next recording when the connection of the previous one is closed', async () => {
  let closeConnection = () => {};
  const closed = new Promise<void>((resolve) => {
    closeConnection = resolve;
  });
  const startVoiceRecording = vi.fn(async () => {});
  const client = { startVoiceRecording, stopVoiceRecording: () => closed };
  const voice = new VoiceInput({ client }, vi.fn(), vi.fn(), vi.fn());
  await voice.startVoiceRecording();
  voice.stopRecording();
  const next = voice.startVoiceRecording();
  // Gives the second start a chance to run too early. It must still be waiting for the old
  // connection.
  await Promise.resolve();
  expect(startVoiceRecording).toHaveBeenCalledTimes(1);
  closeConnection();
  await next;
  expect(startVoiceRecording).toHaveBeenCalledTimes(2);
});
