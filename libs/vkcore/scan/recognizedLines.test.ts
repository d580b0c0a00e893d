import { expect, it } from 'vitest';
import { readLines } from './recognizedLines.ts';

it('leaves out lines that the engine is unsure of, except for email addresses', () => {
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
