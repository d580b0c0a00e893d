/** Ways to correct something, and the usual ones. */
const corrections: readonly (readonly [pattern: RegExp, usual: string])[] = [
  // "Wrong company, it's Kinsale Oysters"
  [/^(?:(?:that|it)['’]?s )?(?:the )?wrong (?:company|customer|account|person|contact)[\s,.]+/iu, 'no, '],
  // "No, let's say the 21st"
  [
    /(?<=^(?:(?:no|sorry|actually|ok(?:ay)?)[\s,]+)*)(?:let['’]?s|can we|could we|shall we) (?:say|make it|go for) /iu,
    'make it ',
  ],
  // "Change that to the 21st"
  [
    /(?<=^(?:(?:no|sorry|actually|ok(?:ay)?)[\s,]+)*)(?:change|switch|set) (?:it|that|this) to (?=the \d{1,2}(?:st|nd|rd|th)[\s.!]*$)/iu,
    'move it to ',
  ],
  // "The 21st would suit better"
  [
    /^((?:(?:no|sorry|actually)[\s,]+)*)((?:on |at |in |the )*(?:\p{L}+day|(?:mon|tue|wed|thu|fri)(?:s|r|rs)?|tomorrow|\d\S*|half|quarter|two weeks)(?: \S+){0,4}?) (?:would |will |might )?(?:suits?|works?|be|is)(?: (?:me|us|him|her|them))?(?: (?:much|far|a lot))? better[\s.!]*$/iu,
    'no, $2',
  ],
];

const courtesy =
  '(?:no|nope|oh|ah|sorry|actually|i meant?|wait|hang on|hold on|make (?:it|that)|change (?:it|that) to)';
const monthDay = '(?:the )?\\d{1,2}(?:st|nd|rd|th)';
/** Matches the end of "no, sorry, the 19th" before the day. */
const beforeDay = new RegExp(`(?<=^(?:${courtesy}[\\s,]+)+)(?<!\\bto )(?=(?:${monthDay}|\\p{L}+day)[\\s.!]*$)`, 'iu');

/** Writes "no, let's say the 21st" and "the 21st would suit better" as "make it on the 21st". */
export const withUsualCorrection = (text: string): string =>
  corrections.reduce((rest, [pattern, usual]) => rest.replace(pattern, usual), text).replace(beforeDay, 'on ');
