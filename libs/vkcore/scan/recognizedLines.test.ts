import { expect, it } from 'vitest';
import { readLines } from './recognizedLines.ts';

it('leaves out what the engine has guessed, but no mail address', () => {
  const lines = [
    { text: 'Jurgen Muller\n', confidence: 85 },
    { text: 'wr ~ el', confidence: 49 },
    { text: '| .', confidence: 90 },
    { text: 'j.mueller@kuehlhaus-nord.example\n', confidence: 49 },
    { text: 'kim @ acme . com', confidence: 30 },
  ];
  expect(readLines({ blocks: [{ paragraphs: [{ lines }] }] })).toEqual([
    'Jurgen Muller',
    'j.mueller@kuehlhaus-nord.example',
    'kim @ acme . com',
  ]);
});
