/*
 * Checks which types are reported for files that an accept list refuses.
 */
import { expect, test } from 'vitest';
import { findRejectedTypes } from './accept.ts';

const [png, pdf, noType, log] = [
  { name: 'a.png', type: 'image/png' },
  { name: 'report.pdf', type: 'application/pdf' },
  { name: 'x.pdf', type: '' },
  { name: 'b.log', type: 'text/plain' },
];

// The file 'x.pdf' has no type, so 'application/pdf' refuses it and its extension is reported
// instead. Two files with neither name nor type give a single undefined, as duplicates are merged.
test.each([
  [null, [png, pdf], []],
  [[], [{}], []],
  [['image/*'], [png, pdf], ['application/pdf']],
  [['image/png '], [png], []],
  [['.PDF'], [pdf, noType, {}], []],
  [['application/pdf', '.pdf'], [noType], []],
  [['application/pdf'], [noType], ['.pdf']],
  [['image/*'], [{}, {}], [undefined]],
  [['.txt'], [{ name: 'a.txt', type: 'text/plain' }, log, log], ['text/plain']],
  [['image/*'], [pdf, log, png], ['application/pdf', 'text/plain']],
])('findRejectedTypes with the accept list %j and the files %j returns %j', (accept, files, expected) => {
  expect(findRejectedTypes(accept, files)).toEqual(expected);
});
