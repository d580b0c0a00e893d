/*
 * Runs each search on the same four rows and compares the subjects found, including their order.
 */
import { expect, it } from 'vitest';
import { encodeBase64 } from '../../shell/formatting/base64.ts';
import { AppointmentSearch } from './searchText.ts';

it.for([
  { text: 'FREEZER', found: ['Freezer visit'] },
  { text: 'gate two ', found: ['Quote'] },
  { text: "roisin o'sullivan", found: ['Lunch with Róisín O’Sullivan'] },
  { text: '', found: ['Freezer visit', 'Lunch with Róisín O’Sullivan', 'Quote'] },
  { text: 'xyzzy', found: [] },
])('finds "$text" in all texts, including encoded ones, but never in a declined invitation', ({ text, found }) => {
  // "gate two" is readable only after decoding, and the typed apostrophe and plain letters match
  // "Róisín O’Sullivan" only through folding. "Freezer party" would match both "FREEZER" and the
  // empty text, but its response excludes it.
  const rows = [
    { currentValues: { Subject: 'Freezer visit', ActivityTypeCode: 'MEETING' } },
    { currentValues: { Subject: 'Lunch with Róisín O’Sullivan' } },
    { currentValues: { Subject: 'Quote', ActivityDescription: encodeBase64('Meet at gate two – ring twice') } },
    { currentValues: { Subject: 'Freezer party', ResponseCode: 'REJECT' } },
  ];
  const search = new AppointmentSearch();
  expect(search.find(rows, text).map(({ currentValues }) => currentValues.Subject)).toEqual(found);
});
