import { type Reader, type Slots, wordSlot } from '../notation.ts';

/** Reads a number with at least three digits, in any groups. */
const phoneNumber: Reader = (sentence, at) => {
  let end = at;
  while (/^(?:\d+|[+-])$/.test(sentence.words[end]?.text ?? '')) end++;
  const value = sentence.textOf(at, end);
  const digits = value.replace(/\D/g, '');
  return digits.length >= 3 ? [{ end, found: [{ slot: 'phoneNumber', value, from: at, to: end }] }] : [];
};

export const addressSlots: Slots = {
  phoneNumber,
  ...wordSlot('email', (word) => (word.includes('@') ? word : undefined)),
};
