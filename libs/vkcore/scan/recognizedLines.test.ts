/*
 * Checks which lines of a single answer `readLines` keeps, and which of three languages supplies
 * each line.
 */
import { expect, it } from 'vitest';
import { readLines } from './recognizedLines.ts';

it('leaves out lines that the engine is unsure of, except for email addresses', () => {
  // The minimum is 55, so "wr ~ el" fails with 49. "| ." has 90 but no two letters or digits in a
  // row.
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

it('reads each line in the language in which the engine is surest, but email addresses in English', () => {
  // Lines are 40 high and start 50 apart, so the middle of a line lies within the edges of its
  // counterpart only.
  const answer = (...lines: readonly (readonly [text: string, confidence: number])[]) => ({
    blocks: [
      {
        paragraphs: [
          {
            lines: lines.map(([text, confidence], at) => ({
              text,
              confidence,
              bbox: { y0: at * 50, y1: at * 50 + 40 },
            })),
          },
        ],
      },
    ],
  });
  const english = answer(['Jurgen Grog', 39], ['Buyer', 96], ['j.groessl@mueller.example', 58]);
  const irish = answer(['Júrgen Gról', 46], ['Buyér', 90], ['j.gróessl@mueller.example', 70]);
  const german = answer(['Jürgen Größl', 71], ['Buyer', 95], ['j.groessi@mueller.example', 80]);
  // German wins the name with 71, English the job title with 96. The address stays English at 58,
  // although German has 80.
  expect(readLines(english, irish, german)).toEqual(['Jürgen Größl', 'Buyer', 'j.groessl@mueller.example']);
});
