import type { VoiceMessage, WebSDK } from 'bot';
import { expect, it } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { VoiceInput } from './voiceInput.ts';

useOfflineApp();

it('shows recognized speech, sends it when the user is done, and stops when nothing is recognized', async () => {
  const heard: string[] = [];
  let hear: (message: VoiceMessage | undefined) => void = () => {};
  let hangUp = () => {};
  const client: Pick<WebSDK, 'startVoiceRecording' | 'stopVoiceRecording'> = {
    startVoiceRecording: async (onSpeech, onState) => {
      hear = onSpeech;
      hangUp = () => onState(3);
    },
    stopVoiceRecording: async () => void heard.push('stopped'),
  };
  const voice = new VoiceInput(
    { client },
    (text) => heard.push(text),
    () => heard.push('sent'),
    () => heard.push('deaf'),
  );
  const best = (...scores: readonly number[]) => scores.map((score, at) => ({ utterance: `guess ${at}`, score }));

  await voice.startVoiceRecording();
  hear({ event: 'partialResult', nbest: best(0.2, 0.7, 0.7) });
  hear({ event: 'finalResult', nbest: best(0.9, 0.1) });
  hear({ event: 'finalResult', nbest: best(0.9) });
  expect(heard.splice(0)).toEqual(['guess 1', 'guess 0', 'stopped', 'sent']);

  await voice.startVoiceRecording();
  hear({ event: 'finalResult', nbest: [] });
  expect(heard).toEqual(['stopped']);
  await voice.startVoiceRecording();
  hangUp();
  expect(voice.isRecording.peek()).toBe(false);
});
