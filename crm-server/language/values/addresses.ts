import { type Reader, type Slots, wordSlot } from '../notation.ts';

/** Reads a number such as "112" or "087 123 4567". Short groups such as "10 30" are times. */
const phoneNumber: Reader = (sentence, at) => {
  let end = at;
  while (/^(?:\d+|[+-])$/.test(sentence.words[end]?.text ?? '')) end++;
  const value = sentence.textOf(at, end);
  const isNumber = /^\d{3,}$/.test(value) || value.replace(/\D/g, '').length > 4;
  return isNumber ? [{ end, found: [{ slot: 'phoneNumber', value, from: at, to: end }] }] : [];
};

/** Numbers of a landline, so that they don't become the mobile number: "021 456 7890" */
const landline: Reader = (sentence, at) =>
  sentence
    .read('phoneNumber', at)
    .flatMap(({ end, found }) =>
      /^(?:0|\+353 ?)[^8 ]/.test(sentence.textOf(at, end))
        ? [{ end, found: [{ slot: 'field', value: 'PhoneNumber', from: at, to: end }, ...found] }]
        : [],
    );

export const addressSlots: Slots = {
  phoneNumber,
  mobileNumber: (sentence, at) =>
    sentence.read('phoneNumber', at).filter(({ end }) => /^(?:0|\+353 ?)8/.test(sentence.textOf(at, end))),
  landline,
  /** "It's 086 123 4567", but not "it's 5,000" */
  fullNumber: (sentence, at) =>
    sentence
      .read('phoneNumber', at)
      .filter(({ end }) => /^(?:0|\+)(?:\W?\d){6,}$/.test(sentence.textOf(at, end).replace(/^\(/, ''))),
  ...wordSlot('email', (word) => (word.includes('@') ? word : undefined)),
};
