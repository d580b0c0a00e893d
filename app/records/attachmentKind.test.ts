/*
 * Checks how content types are sorted into kinds of attachments, and how titles are cut from file
 * names.
 */
import { expect, it } from 'vitest';
import { getFileTitle, kindOf } from './attachmentKind.ts';

// Case is ignored, and a missing type means a link.
it.each([
  ['IMAGE/PNG', 'image'],
  ['video/mp4', 'video'],
  ['application/3gp', 'video'],
  ['application/mkv', 'video'],
  ['audio/mpeg', 'audio'],
  ['application/wav', 'audio'],
  ['application/pdf', 'file'],
  ['', 'url'],
  [undefined, 'url'],
])('treats the content type %s as %s', (contentType, kind) => {
  expect(kindOf(contentType)).toBe(kind);
});

// Only the last extension is removed.
it.each([
  ['offer.v2.pdf', 'offer.v2'],
  ['README', 'README'],
])('the title of the file %s is %s', (fileName, title) => {
  expect(getFileTitle(fileName)).toBe(title);
});
