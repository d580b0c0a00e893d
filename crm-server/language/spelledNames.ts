import { beginsWithFirstName } from './newSales.ts';

const spelled = '(?:spelled|spelt)';
const letters = new RegExp(`(?<=\\b${spelled} )\\p{L}(?:[\\s.,-]+\\p{L}(?!\\p{L}))+`, 'giu');
const surname = new RegExp(
  `(?<=\\b(?:(?:first|last|second|family) |sur)name)(?:['’]?s| is)? ${spelled} (?:like |as )?(?!with\\b)(?=\\p{L})`,
  'iu',
);
const otherSpelling = new RegExp(
  `^(?:(?:no|sorry|actually|oh|and|wait)[\\s,]+)*(?:(?:it|that|(?:(?:his|her|their|the) )?name)(?:['’]?s| is)? )?(?:actually )?${spelled} (?:like |as )?(?!with\\b)(\\p{L}[\\p{L}’'-]+)[\\s.!]*$`,
  'iu',
);
/** Matches "call him Billy", but not "call him Monday". */
const firstName =
  /^(?:(?:no|sorry|actually|oh|and|just)[\s,]+)*call (?:him|her) (?!\p{L}+day\b)(\p{L}{2,})(?: instead)?[\s.!]*$/iu;

const capitalize = (name: string) => name.charAt(0).toUpperCase() + name.slice(1);

/** Writes "her surname is spelt L I N E H A N" as "her surname is Linehan". */
export const withSpelledNames = (text: string): string =>
  text
    .replace(letters, (name) => capitalize(name.replace(/[^\p{L}]/gu, '').toLowerCase()))
    .replace(surname, ' is ')
    .replace(otherSpelling, 'Change the surname to $1')
    .replace(firstName, (words, name: string) =>
      beginsWithFirstName.test(name) ? `Change the first name to ${capitalize(name)}` : words,
    );
