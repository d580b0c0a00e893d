/*
 * Checks that a failed attempt to open the audio output is remembered by the module.
 */
import { expect, test, vi } from 'vitest';
import { playDefaultNotificationSound } from './sounds.ts';

test('a device without audio output is not asked for it again', () => {
  const message = 'Browser does not support WebAudio API';
  expect(playDefaultNotificationSound).toThrow(message);
  // Although a constructor exists now, the null stored by the first call must prevent another
  // attempt.
  const AudioContext = vi.fn();
  vi.stubGlobal('AudioContext', AudioContext);
  expect(playDefaultNotificationSound).toThrow(message);
  vi.unstubAllGlobals();
  expect(AudioContext).not.toHaveBeenCalled();
});
