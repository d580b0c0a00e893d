/** Short forms and misspellings that people type in a hurry. */
const corrections: Readonly<Record<string, string>> = {
  today: '2day|tday|todays',
  tomorrow: '2moro|2morrow|tmrw|tmr|tmro|tmoro|tomoro|tomorow|tommorow|tommorrow|tomorrows',
  next: 'nxt',
  week: 'wk',
  weeks: 'wks',
  meeting: 'mtg|meetin',
  meetings: 'mtgs|meetins',
  appointment: 'appt',
  appointments: 'appts',
  opportunity: 'opp|oppty',
  opportunities: 'opps|opptys',
  before: 'b4',
  please: 'pls|plz',
  thanks: 'thx|tnx|thanx',
  monday: 'mon(?= (?:at )?\\d)',
  wednesday: 'weds?(?= (?:at )?\\d)',
  for: '(?<!\\b(?:and|to|at|until|till|by|after|before|from|past|around) )4(?= (?:2day|today|2moro|2morrow|tmrw|tomorrow|me)\\b)',
  morning: 'mornin',
  anything: 'anythin|anyting',
  what: 'wat|wot',
  which: 'wich',
  have: 'hav',
  show: 'shwo|sho',
  tuesday: 'tues?',
  thursday: 'thur?s?',
  friday: 'fri|firday|frday',
  the: 'teh',
  with: 'w(?=/? \\p{L})',
  task: 'taks|tsk',
  create: 'craete|creat|crate(?= an? )',
  schedule: 'schedual|shedule|schedul',
  call: '(?<=^|\\b(?:to|you|please) )cal(?= \\p{L})',
  you: '(?<=\\b(?:can|could|would|will) )u',
  remind: 'remnd|remid',
  change: 'chnage|chang',
  "haven't": 'havent',
  "hasn't": 'hasnt',
  "didn't": 'didnt',
  "aren't": 'arent',
  "isn't": 'isnt',
  "what's": 'whats',
  "who's": 'whos',
  "where's": 'wheres',
  "when's": 'whens',
  "how's": 'hows',
};

/** Words that can precede an abbreviated day. After any other word, "sat" and "sun" aren't days. */
const dayBegin =
  '(?<=^|\\b(?:on|by|for|this|next|nxt|last|about|and|until|till|before|b4|since|due|from|to|make it|remind me) )';
const weekdays: Readonly<Record<string, string>> = {
  monday: 'mon',
  tuesday: 'tues?',
  wednesday: 'weds?',
  thursday: 'thur?s?',
  friday: 'fri|firday|frday',
  saturday: 'sat',
  sunday: 'sun',
};

/** Words that are also recognized with a wrong, missing, additional or swapped letter. */
const knownWords =
  'accounts appointment appointments clients companies contact contacts create customer customers deals meeting meetings monday opportunities opportunity overdue people priority remind reports saturday schedule tasks thursday tomorrow tuesday visits wednesday'.split(
    ' ',
  );
/** Words that resemble the known ones, but mean something else. */
const otherWords = new Set(
  'account client company contract contracts contacted crate crease created creates mondays remand reminds rewind saturdays scheduled schedules thursdays tuesdays wednesdays dealt deal casks decals dials ideals masks meals melting meetings peoples report reported reporter resorts priorities scheduler seals tacks tanks task talks visit visited visitor vests'.split(
    ' ',
  ),
);

/** Whether two words differ by one letter, or by two neighboring letters that are swapped. */
function isSimilar(word: string, other: string): boolean {
  if (Math.abs(word.length - other.length) > 1) return false;
  let start = 0;
  while (start < word.length && word[start] === other[start]) start++;
  const [rest, otherRest] = [word.slice(start), other.slice(start)];
  return (
    rest.slice(1) === otherRest ||
    rest === otherRest.slice(1) ||
    rest.slice(1) === otherRest.slice(1) ||
    (rest[0] === otherRest[1] && rest[1] === otherRest[0] && rest.slice(2) === otherRest.slice(2))
  );
}

/** Finds the known word that is similar to a misspelled one. Ignores words with capitals, which are usually names. */
const findSimilar = (word: string): string | undefined =>
  /^\p{Ll}{5,}$/u.test(word) && !otherWords.has(word) && !knownWords.includes(word)
    ? knownWords.find((known) => isSimilar(word, known))
    : undefined;

const endOfWord = "(?![\\p{L}\\p{N}'’])";
const rules = [
  ...Object.entries(corrections).map(([word, pattern]) => [word, `(?:${pattern})${endOfWord}`] as const),
  ...Object.entries(weekdays).map(([word, pattern]) => [word, `${dayBegin}(?:${pattern})${endOfWord}`] as const),
].map(([word, pattern]) => [word, new RegExp(pattern, 'iuy')] as const);

/** Returns the replacement for a sign such as ">" in "deals > 50k", and the position of the word in it. */
function findComparison(
  sign: string,
  following: string,
): { readonly text: string; readonly start: number } | undefined {
  const [, spaces = '', comparison] = (/^\d/.test(following) && /^(\s*)([<>])=?\s*[€$£]?$/.exec(sign)) || [];
  if (!comparison) return undefined;
  return { text: `${spaces}${comparison === '>' ? 'over' : 'under'} `, start: spaces.length };
}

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
    const comparison = findComparison(word, query.slice(index + word.length));
    const corrected = comparison?.text ?? rules.find(isMisspelled)?.[0] ?? findSimilar(word);
    const length = corrected?.length ?? word.length;
    const start = comparison?.start ?? 0;
    for (let at = 0; at < length; at++) positions.push(index + (corrected && at > start ? word.length : at));
    text += corrected ?? word;
  }
  return { text, toOriginal: (position: number) => positions[position] ?? query.length };
}
