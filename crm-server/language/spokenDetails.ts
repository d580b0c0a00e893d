const digitNames: Readonly<Record<string, string>> = {
  oh: '0',
  o: '0',
  zero: '0',
  one: '1',
  two: '2',
  three: '3',
  four: '4',
  five: '5',
  six: '6',
  seven: '7',
  eight: '8',
  nine: '9',
};
const digit = `(?:${Object.keys(digitNames).join('|')}|\\d)`;
const spokenNumber = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:(?:double|triple|treble) )?${digit}(?:[ ,-]+(?:(?:double|triple|treble) )?${digit}){6,}(?![\\p{L}\\p{N}])`,
  'giu',
);

/** Writes dictated phone numbers with digits: "oh eight six double five …" becomes "08655…". */
export const withPhoneNumbers = (text: string): string =>
  text
    .replace(spokenNumber, (words) =>
      words
        .toLowerCase()
        .replace(/(double|triple|treble) (\w+)/g, (_, times: string, name: string) =>
          Array(times === 'double' ? 2 : 3)
            .fill(name)
            .join(' '),
        )
        .split(/[ ,-]+/)
        .map((name) => digitNames[name] ?? name)
        .join(''),
    )
    // "Her direct line's 022 555 0133"
    .replace(/(?<=\b(?:number|line|mobile|phone|cell|landline))['’]s (?=[+\d(])/gi, ' is ');

/** Writes dictated email addresses: "sinead at atlantic shellfish dot ie" becomes "sinead@atlanticshellfish.ie". */
export const withEmailAddresses = (text: string): string =>
  text
    // "Sean Walsh at clonmelmills dot ie", after a new contact
    .replace(
      /^(?=\p{L}+(?: \p{L}+)? at (?:\p{L}+ ){1,3}dot (?:ie|com|eu|net|org|uk|de|info|example)[\s.!]*$)/iu,
      'the email is ',
    )
    .replace(
      /(?<=\be-?mail(?: address)?(?: is|['’]s|:)? )(?!(?:to|is|now|for|of|as|at)(?!\p{L}))(\p{L}+) (\p{L}+)(?= at (?:\p{L}+ ){1,3}dot )(?<! dot \p{L}+)/iu,
      '$1$2',
    )
    .replace(
      /(?<!\p{L})((?:\p{L}+ dot )*[\p{L}\d]+) at ((?:[\p{L}\d-]+ ){1,3})dot ((?:co dot )?(?:ie|com|eu|net|org|uk|de|info|example))(?!\p{L})/giu,
      (_, name: string, domain: string, end: string) =>
        `${name.replace(/ dot /gi, '.')}@${domain.replaceAll(' ', '')}.${end.replace(/ dot /i, '.')}`.toLowerCase(),
    );
