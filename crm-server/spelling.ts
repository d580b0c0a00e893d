/** Short forms and misspellings that people type in a hurry. */
const corrections: Readonly<Record<string, string>> = {
  today: '2day|tday',
  tomorrow: '2moro|2morrow|tmrw|tmr|tmro|tmoro|tomoro|tomorow|tommorow|tommorrow|tomorrows',
  next: 'nxt',
  week: 'wk',
  weeks: 'wks',
  meeting: 'mtg|meetin',
  meetings: 'mtgs|meetins',
  appointment: 'appt',
  appointments: 'appts',
  opportunities: 'opps|opptys',
  before: 'b4',
  please: 'pls|plz',
  morning: 'mornin',
  anything: 'anythin|anyting',
  what: 'wat|wot',
  which: 'wich',
  have: 'hav',
  show: 'shwo|sho',
  tuesday: 'tues?',
  thursday: 'thur?s?',
  friday: 'fri',
  the: 'teh',
  with: 'w(?=/? \\p{L})',
  task: 'taks|tsk',
  create: 'craete|creat|crate(?= an? )',
  remind: 'remnd|remid',
  change: 'chnage|chang',
  "what's": 'whats',
  "who's": 'whos',
  "where's": 'wheres',
  "when's": 'whens',
  "how's": 'hows',
};

/** Words before short names of days that are also other words, such as "sat" and "sun". */
const dayBegin = '(?<=^|\\b(?:on|by|for|this|next|nxt|last|about|and|until|till|before|b4|since|due|from|to) )';
const weekdays: Readonly<Record<string, string>> = {
  monday: 'mon',
  tuesday: 'tues?',
  wednesday: 'weds?',
  thursday: 'thur?s?',
  friday: 'fri|firday|frday',
  saturday: 'sat',
  sunday: 'sun',
};

const endOfWord = "(?![\\p{L}\\p{N}'’])";
const rules = [
  ...Object.entries(corrections).map(([word, pattern]) => [word, `(?:${pattern})${endOfWord}`] as const),
  ...Object.entries(weekdays).map(([word, pattern]) => [word, `${dayBegin}(?:${pattern})${endOfWord}`] as const),
].map(([word, pattern]) => [word, new RegExp(pattern, 'iuy')] as const);

/**
 * Corrects common misspellings. `toOriginal` converts a position in the corrected text to one in the original, because
 * clients compare the found words with what the user has typed.
 */
export function correctSpelling(query: string) {
  let text = '';
  const positions: number[] = [];
  for (const { 0: word, index } of query.matchAll(/[\p{L}\p{N}'’]+|[^\p{L}\p{N}'’]+/gu)) {
    const isMisspelled = ([, pattern]: (typeof rules)[number]) => {
      pattern.lastIndex = index;
      return pattern.test(query);
    };
    const corrected = rules.find(isMisspelled)?.[0];
    const length = corrected?.length ?? word.length;
    for (let at = 0; at < length; at++) positions.push(index + (corrected && at > 0 ? word.length : at));
    text += corrected ?? word;
  }
  return { text, toOriginal: (position: number) => positions[position] ?? query.length };
}
