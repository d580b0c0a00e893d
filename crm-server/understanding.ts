/*
 * Turns an English utterance into an intent and a set of entities by matching tables of regular
 * expressions. `understand` picks the intent from the trimmed, lower-case text, then runs a
 * `Reader` over the original query in a fixed sequence of passes. Each pass records its matches
 * and blanks their words, so a later pass sees what the earlier ones left. The sequence therefore
 * decides the meaning: dates, amounts and times go before fields and record types, filler words
 * follow, and what remains becomes `VK_RecordName`. Finally, `toAnswer` groups the matches by
 * entity and adds their offsets in the query.
 */
import type { JsonObject } from './route.ts';
import {
  dayWords,
  durationWords,
  endTimeWords,
  readDay,
  readDuration,
  readTime,
  timeWords,
  UserTime,
} from './spokenTimes.ts';

/** For each value, a pattern of the words that stand for it. */
type Words = Readonly<Record<string, string>>;

/**
 * The keys are reported as values, and `findMisspelt` also compares typos with them, so renaming a
 * key changes which typos are understood. Lookbehinds settle words with two meanings: "customer"
 * is an account, but "next customer" is an appointment, and "call" is a call report after "log a".
 */
const objects: Words = {
  accounts: 'accounts?|(?<!next )(?:customers?|clients?)|compan(?:y|ies)',
  contacts: 'contacts?|people|persons?|(?<=\\b(?:the|that|a) )(?:(?:wo)?man|lady|guy)',
  opportunities: 'opportunit(?:y|ies)|deals?',
  leads: 'leads?',
  tasks: 'tasks?|to-?dos?',
  callReports: 'call reports?|visit reports?|(?<=\\blog (?:a|an|the|my|another) )calls?',
  appointments: 'appointments?|meetings?|visits?|(?<=next )(?:customer|client)',
  pipeline: 'pipeline',
};

/** Words that imply a type without naming it, as in "what closes this month". */
const implied: Words = {
  tasks: "(?:any|some)thing(?= overdue\\b)|due|remind me|reminder|remember(?= to\\b)|what(?:['’]?s| is)(?= overdue\\b)",
  contacts: 'who works|who do i (?:know|talk to|speak to|call)',
  opportunities: 'clos(?:e|es|ing)|closing soon',
  appointments:
    "agenda|calendar|meet|schedule|diary|(?:move|reschedule|postpone)(?! (?:it|this|that|them)\\b)|what(?:['’]?s| is)?(?: up| on)?(?= next)|(?:what|anything|something)(?: (?:do|have|else|is|am)|['’]s)*(?: (?:i|on|got|have|planned|up))+",
};

/**
 * The keys are the values reported as `VK_StandardChild`.
 */
const children: Words = {
  Note: 'notes?',
  Attachment: 'attachments?|files?|documents?',
  Address: 'address(?:es)?',
  ActivityObjectives: 'objectives?|goals?',
  ActivityAssignee: 'colleagues?',
};

/** Words that refer to a record in the chat. */
const record = '(?:it|this|that|the \\p{L}+ one)';

/**
 * Lookarounds keep ordinary words from counting as fields: "worth" is the amount in "what is it
 * worth", but not in "deals worth more than 50k", where it belongs to a filter. `understand` also
 * joins these patterns into one expression to test whether the query names a field at all.
 */
const fields: Words = {
  // Comes first, because "due" is still in "when is it due" then.
  StartDate: "start(?: date| time)?|when(?:['’]?s| is)(?=\\s*(?:it|this|that|the \\w+ one)?[\\s?.!]*$)",
  MobileNumber: 'mobile(?: number)?',
  PhoneNumber: '(?:tele)?phone(?: number)?|(?<=(?:her|his|their|the|s) )number',
  EmailAddress: 'e-?mail address|(?<=(?:her|his|their|the|s) )e-?mail',
  CloseDate: 'close date|closing date|(?<=when (?:does|will) (?:it|this|that) )close',
  DueDate: `due date|(?<=when(?: is|.s) ${record} )due`,
  JobTitle: 'job title|(?<=what does (?:she|he) )do',
  Amount: `amount|revenue|worth(?! (?:more|less|over|under|above|below|at|up|between|[€$£\\d]))|value|how much(?= is ${record}\\b)`,
  LastContact: 'last contact|(?<=when did (?:i|we) )last (?:see|meet|visit|call|talk to)',
  WinProbability: 'win probability|chances?|how likely',
  Stage: 'stage',
  Status: 'status|(?<=\\bis (?:it|this|that) )(?:done|finished|complete)',
  Priority: 'priority',
  Owner: 'owner|(?<=who )owns',
  Subject: 'subject',
  Location: `location|place|where(?=(?: is|.s) ${record}\\b)`,
  Contact: `who(?=(?: is|.s) ${record} (?:with|for)\\b)`,
  Account: 'where(?= does (?:she|he) work\\b)',
  City: 'town|city',
  Type: 'type|what kind(?= of)',
  Industry: 'industry',
};

/**
 * Words that carry no meaning of their own once the other passes are done. A word that is missing
 * here ends up in a record name. Several of them, such as "next", "overdue" and "email", also have
 * a meaning in earlier passes, so this list has to be applied after those.
 */
const stopwords =
  "(?:i|you|we|they|it|who|what|that|there)['’](?:ve|re|ll|d|m)|(?:do|does|did|is|are|was|has|have|ca|wo|could|would)n['’]t|" +
  'diary|calendar|agenda|got|gimme|gotta|anything|anyone|anybody|something|someone|somebody|everything|talk|speak|quick|quickly|maybe|also|too|as|if|so|ok|okay|right|' +
  'hang on|hold on|back|push|shift|go|going|take|let|lets|us|our|been|were|will|should|must|here|still|already|please|show|find|get|give|see|put|worth|list|open|tell|display|search|look|for|between|me|my|the|an?|all|any|some|of|to|in|on|at|with|from|about|' +
  'is|are|am|was|do|does|did|have|has|i|we|you|it|that|this|they|which|what|who|whose|when|where|how|much|many|and|or|up|named|' +
  'called|saying|create|add|new|make|log|set|book|schedule|remind|her|his|their|its|him|them|call|phone|ring|text|email|e-mail|mail|' +
  'send|edit|change|update|move|reschedule|postpone|mark|complete|finish|rename|she|he|work|attach|delete|remove|closes?|closing|due|starting|s|need|want|would|like|can|could|there|be|now|next|' +
  'current|another|one|ones|only|just|those|these|then|again|overdue|late|related|smart|' +
  'yes|no|not|but|hmm|rather|instead|hello|hi|hey|actually|wait|thanks?|thank you|good (?:morning|afternoon|evening|day)|morning|bye|goodbye|sorry|great|fine|cool';

/** Words that filter records, as in "my open deals". In "open the deal with …", "open" is a verb. */
const selections: Words = {
  VK_Mine: 'my(?= (?:open |new |biggest )*(?:opportunities|deals|leads|accounts|customers|clients|contacts)\\b)',
  VK_Open:
    'open(?= (?:opportunities|deals|leads|tasks|to-?dos)\\b)|(?<=\\b(?:opportunities|deals|leads|tasks|to-?dos)(?: \\w+){0,3} )open(?=[\\s.!?]*$)',
  VK_Completed: '(?:completed|finished|done)(?= (?:tasks|to-?dos)\\b)',
};

/** Words in requests such as "mark it as done" or "complete it". */
const completion = `(?<=\\bmark (?:${record}|(?:the|this|that) task) )(?:as )?(?:completed?|finished|done)|(?:complete|finish)(?= ${record}[\\s.!]*$)`;

/**
 * Polite openings before a command, in any number, so that "hey, could you please delete …" is
 * read like "delete …". The patterns that use it are anchored to the start, so a verb further on
 * in the sentence doesn't count as the command.
 */
const requestStart =
  '^(?:(?:please|hi|hey|ok(?:ay)?|actually|no|wait|sorry|can you|could you|i (?:want|need|would like|have) to|let.?s),? )*';

/** Patterns for the user's intent. The first match counts. */
const intents: readonly (readonly [RegExp, string])[] = [
  [/\b(?:brief(?:ing)?|start my day)\b/, 'Sales Briefing'],
  [/^(?:help|what can (?:i|you))\b/, 'Help'],
  [
    new RegExp(`${requestStart}(?:(?:delete|remove|erase)\\b|cancel (?!it\\b|this\\b|that\\b)\\S)`),
    'Delete Sales Records',
  ],
  [/\bscan\b.*\bcard\b/, 'Scan Card'],
  [new RegExp(`${requestStart}(?:attach|upload)\\b`), 'Attach File'],
  [
    new RegExp(
      `${requestStart}(?:(?:edit|change|update|move|reschedule|postpone|mark|push|shift)\\b|set (?:its|her|his|their|the)\\b|(?:make|close|complete|finish|rename) (?:it|this|that)\\b)`,
    ),
    'Update Sales Records',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:create|add|make|log|meet|see(?=.* (?:at|from) \\d{1,2}\\b)|note (?:that|down)|schedule|remind|remember to|set up|book|put (?:an?|in)|note (?:for|to|on))\\b|(?:i )?need an? (?:\\w+ )?(?:task|reminder|appointment|meeting|visit)\\b|(?:(?:a |another )?(?:quick |new )?(?:task|to-?do|note|reminder)):|new (?!\\S+s\\b))|\\bcreate an?\\b`,
    ),
    'Create Sales Records',
  ],
  [
    new RegExp(`${requestStart}(?:(?:call|phone|ring)\\b(?! reports?| number)|give \\S.* an? (?:ring|call)\\b)`),
    'Call',
  ],
  [new RegExp(`${requestStart}(?:(?:send|write) (?:an? )?)?(?:e-?mail|mail|write to)\\b`), 'Send Email'],
  [new RegExp(`${requestStart}(?:send (?:an? )?)?(?:text|sms)\\b`), 'Send SMS'],
  [/\banother\b/, 'Get Another'],
  [/\bsmart lists?\b/, 'Smart List'],
  [
    /\b(?:her|his|their|its|related|(?:with|for) (?:him|them|it)|(?:does|do|has|have) (?:he|she|they)|(?:works?|know) there)\b|(?<!\b(?:is|are|was|were) )\bthere[?.!]*$/,
    'Get In Context',
  ],
];

/**
 * The whole utterance has to be an answer. "No thanks" is one, but "no, show my deals" is an
 * ordinary request.
 */
const answers: readonly (readonly [RegExp, string])[] = [
  [
    /^(?:yes|yep|yup|yeah|sure|ok(?:ay)?|do it|save(?: it)?|go ahead|correct)(?:,? (?:please|thanks|save it|do it))?[.!]?$/,
    'YES',
  ],
  [/^(?:no|nope|not now|don.t)(?:,? (?:thanks|thank you))?[.!]?$/, 'NO'],
];

/**
 * `readAmount` recognizes a unit by its first letter, so each one here has to begin with k, t, g,
 * m or b.
 */
const amountUnit = '(?:k|thousand|grand|m|mn|mio|million|bn|billion)';
/**
 * Ends with a digit, so the full stop after "for €500." stays outside.
 */
const amount = `[€$£]?\\d+(?:[.,]\\d+)*`;
/**
 * Amounts with a unit come before those with just a currency sign. Otherwise "$50 million" would
 * end after "$50". A bare number isn't matched here, because it may belong to a date or time; a
 * later pass picks up the ones that are left.
 */
const amountWords = [
  // "Between 1 and 2 million" names the unit only once.
  `(?<=\\b(?:between|from) )${amount}(?= (?:and|to) ${amount}\\s?${amountUnit}(?![\\p{L}\\p{N}]))`,
  `${amount}\\s?${amountUnit}`,
  `[€$£]\\d+(?:[.,]\\d+)*`,
  '(?:half )?a (?:million|thousand|billion)',
].join('|');

/** Reads an amount such as "1.5 million", "50k" or "100.000". `following` is the text after it. */
function readAmount(words: string, following = ''): JsonObject {
  const [digits = ''] = /\d[\d.,]*/.exec(words) ?? [];
  // Takes the first letter of the last word. The lookbehind accepts the "k" in "50k", which
  // follows a digit, but no letter from the middle of a word.
  const findUnit = (text: string) => /(?<![a-z])(k|t|g|m|b)[a-z]*\s*$/.exec(text)?.[1];
  // For the "1" in "between 1 and 2 million", `following` is " and 2 million", which supplies the
  // unit and makes it 1,000,000.
  const [rangeEnd = ''] = new RegExp(`^ (?:and|to) ${amount}\\s?${amountUnit}`, 'i').exec(following) ?? [];
  const unit = findUnit(words) ?? findUnit(rangeEnd.toLowerCase());
  const factor = { k: 1e3, t: 1e3, g: 1e3, m: 1e6, b: 1e9 }[unit ?? ''] ?? 1;
  // A separator before groups of three digits doesn't begin a fraction, unless a unit follows: "1.500" but "1.125 million".
  const isGrouped = /^\d{1,3}(?:[.,]\d{3})+$/.test(digits) && factor === 1;
  // The last separator begins the fraction unless the digits are grouped: "1,234.56" gives "1,234"
  // and "56", while "100.000" stays whole and becomes 100000 once its separators are removed.
  const [, whole = digits, fraction = ''] = isGrouped ? [] : (/^(.*)[.,](\d+)$/.exec(digits) ?? []);
  const number = Number(`${whole.replace(/[.,]/g, '')}.${fraction || 0}`);
  // Without digits, the words are "half a million" or "a thousand", for example: 0.5 × 1,000,000
  // or 1 × 1,000.
  const spoken = digits ? number : words.startsWith('half') ? 0.5 : 1;
  // Rounds to two decimals, which also removes the small errors of floating-point multiplication.
  return { originalString: words, entityName: 'NUMBER', number: Math.round(spoken * factor * 100) / 100 };
}

/**
 * A word may contain dots, apostrophes and hyphens, but doesn't end with them, so "O'Brien" is one
 * word and the full stop after a sentence isn't part of a name.
 */
const word = "[\\p{L}\\p{N}&](?:[\\p{L}\\p{N}&.'’-]*[\\p{L}\\p{N}])?";

/**
 * `from` is the offset in the original query, and `words` is the text as the user wrote it there.
 * `value` is what the answer reports for it.
 */
interface EntityMatch {
  readonly entity: string;
  readonly value: string | JsonObject;
  readonly from: number;
  readonly words: string;
}

/** Finds entities in a query. Replaces their words with spaces, so that nothing is found twice. */
class Reader {
  /**
   * In the order of the passes, not of the positions in the query.
   */
  readonly matches: EntityMatch[] = [];
  /**
   * Always as long as `query`, so that an offset in one is valid in the other.
   */
  remainingText: string;

  constructor(readonly query: string) {
    this.remainingText = query;
  }

  /**
   * Records each whole-word match of `pattern` for which `toValue` returns a value. If it returns
   * undefined, the words stay in the text for later passes. `toValue` receives the words in lower
   * case, as written, and their offset. `flags` has to include "g", because `matchAll` throws
   * without it.
   */
  take(
    entity: string,
    pattern: string,
    toValue: (words: string, written: string, from: number) => string | JsonObject | undefined,
    flags = 'giu',
  ): void {
    const wholeWords = new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, flags);
    // Iterates over the text as it was when the loop began, so blanking a match below doesn't
    // disturb the search.
    for (const match of this.remainingText.matchAll(wholeWords)) {
      // Also contains the words inside that were taken before.
      const words = this.query.slice(match.index, match.index + match[0].length);
      const value = toValue(words.toLowerCase(), words, match.index);
      if (value === undefined) continue;
      this.matches.push({ entity, value, from: match.index, words });
      this.remainingText =
        this.remainingText.slice(0, match.index) +
        ' '.repeat(words.length) +
        this.remainingText.slice(match.index + words.length);
    }
  }

  /**
   * Tries the patterns in the order of their keys, so an earlier key wins words that two patterns
   * could match.
   */
  takeAll(entity: string, words: Words, isSkipped: (from: number) => boolean): void {
    for (const [value, pattern] of Object.entries(words)) {
      this.take(entity, pattern, (_, _written, from) => (isSkipped(from) ? undefined : value));
    }
  }

  has(entity: string): boolean {
    return this.matches.some((match) => match.entity === entity);
  }
}

/** Returns the index at which the new record's own text begins, as in "create a task to …". */
function findFreeText(query: string): number {
  // In "create a task to call Mary", the text begins at "call". For notes, "saying", "that" or a
  // colon introduces it.
  const begin =
    /\bnotes?\b(?:.*?\s(?:saying|that says|that)|[^:]*:)\s+|\b(?:tasks?|to-?dos?|remind(?:er)?|remember|appointments?|meetings?|visits?|calls?)\b(?:.*?\s(?:to|about|that|saying|called)|.*?\p{L}:)\s+/iu;
  const found = begin.exec(query);
  // Without such an introduction, the result is the end of the query, so no position counts as
  // free text.
  return found ? found.index + found[0].length : query.length;
}

/** Returns the number of letters that have to be changed, added or removed. */
function distance(one: string, other: string): number {
  // `row[index]` is the distance between the letters of `one` handled so far and the first `index`
  // letters of `other`. Before the first letter, it is the number of letters to add: 0, 1, 2 and
  // so on.
  let row = Array.from({ length: other.length + 1 }, (_, index) => index);
  for (const [at, letter] of [...one].entries()) {
    const next = [at + 1];
    for (const [index, each] of [...other].entries()) {
      const changed = (row[index] ?? 0) + (each === letter ? 0 : 1);
      // The cheapest of keeping or changing the letter, removing it from `one`, or adding one from
      // `other`.
      next.push(Math.min(changed, (row[index + 1] ?? 0) + 1, (next[index] ?? 0) + 1));
    }
    row = next;
  }
  return row[other.length] ?? 0;
}

/**
 * Finds the type that a misspelled word stands for, as in "my acounts". Ignores words with capitals, which are usually
 * names of records.
 */
function findMisspelt(written: string): string | undefined {
  // Short words are too easily one letter away from a type, as "head" is from "lead".
  if (written.length < 7 || written !== written.toLowerCase()) return undefined;
  // "acounts" has 7 letters and may differ in one, which is enough for "accounts". "oportunites"
  // has 11 and may differ in two: it lacks a "p" and an "i".
  const maxChanges = written.length > 8 ? 2 : 1;
  return Object.keys(objects).find((name) =>
    [name, name.replace(/ies$/, 'y').replace(/s$/, '')].some((noun) => distance(written, noun) <= maxChanges),
  );
}

/**
 * Simulates a company's assistant service. Returns the intent of an utterance, and the records, fields, dates and names
 * in it. Only knows some English words, and takes the rest for names.
 */
export function understand(query: string, time = new UserTime(new Date())): JsonObject {
  // The patterns for answers and intents have no "i" flag and rely on lower case.
  const utterance = query.trim().toLowerCase();
  const answer = answers.find(([pattern]) => pattern.test(utterance))?.[1];
  const [pattern, intent] = intents.find(([pattern]) => pattern.test(utterance)) ?? [];
  // The "phone" in "phone Aoife" isn't a field.
  const verbEnd = query.length - query.trimStart().length + (pattern?.exec(utterance)?.[0].length ?? 0);
  const isCall = intent === 'Call' || intent === 'Send Email' || intent === 'Send SMS';
  const reader = new Reader(query);
  // Only requests to create a record have free text. Words such as "deal" in it don't say which
  // type to create, but dates, times and amounts in it still count.
  const freeTextStart = intent === 'Create Sales Records' ? findFreeText(query) : query.length;
  const isFreeText = (from: number) => from >= freeTextStart;

  // Takes the entire query, so the passes below find nothing more.
  if (answer) reader.take('Q_YesNo', '.+', () => answer);
  // The new value of a field doesn't help to find the record.
  const hasField = new RegExp(`\\b(?:${Object.values(fields).join('|')})\\b`, 'iu').test(query);
  // "Move it to Friday" is a change even without a field. "Update the cold room deal" doesn't say
  // what to change, so its words are read as usual.
  const isChange = intent === 'Update Sales Records' && (hasField || !/\b(?:edit|change|update)\b/.test(utterance));
  // "Change the subject to Call Mary on Friday" changes no date.
  const changesText = isChange && hasField && !/\b(?:date|start|end|due|when)\b/.test(utterance);
  // Takes everything from "to" or "as" to the end of the line, or what follows "make it", so that
  // the new value isn't mistaken for a field, type or name.
  const takeNewValue = () =>
    reader.take('STOPWORDS', '(?:to|as)\\s+\\S.*|(?<=^(?:make|mark|set) (?:it|this|that) )\\S.*', (words) => words);
  if (isChange) {
    reader.take('VK_Completed', completion, (words) => words);
    // These words don't name a record.
    reader.matches.push(...reader.matches.map((match) => ({ ...match, entity: 'STOPWORDS' })));
    if (/\b(?:amount|revenue|worth|value)\b/.test(utterance)) {
      // Has to precede `takeNewValue`, which would swallow the number. After "to", a single digit
      // is enough, as in "change the amount to 5"; the general pass for bare numbers below skips
      // it.
      reader.take('NUMBER', `(?<=\\bto )(?:${amountWords}|\\d[\\d.,]*)`, (words) => readAmount(words));
    }
  }
  if (changesText) takeNewValue();
  // "Last day of", "half past" and "quarter past" don't refer to the past.
  const isPast =
    /\b(?:did|was|were|had|last(?! (?:day of|one)\b)|(?<!half |quarter )past|ago|since|visited|met)\b/.test(utterance);
  reader.take('DURATION', durationWords, (words) => readDuration(words, time, isPast));
  reader.take('DATE', dayWords, (words) => readDay(words, time, isPast));
  reader.take('NUMBER', amountWords, (words, _, from) => readAmount(words, query.slice(from + words.length)));
  reader.take('TIME', endTimeWords, (words) => readTime(words, time));
  // The end of a range is read first, because `readTime` needs it for the start. If there is none,
  // words beginning with "from" or "between" aren't taken as a time.
  const endTime = reader.matches.findLast(({ entity }) => entity === 'TIME')?.words.toLowerCase();
  reader.take('TIME', timeWords, (words) =>
    /^(?:from|between)/.test(words) && !endTime ? undefined : readTime(words, time, endTime),
  );
  // For other changes, dates, amounts and times in the new value have been read by now, and just
  // the rest is set aside.
  if (isChange && !changesText) takeNewValue();
  reader.take('VK_Followup', 'follow[- ]?ups?', () => 'Followup');
  // Has to come before the record types, because these patterns look for words such as "deals"
  // beside "open" or "my", which would be blank afterwards.
  for (const [entity, words] of Object.entries(selections)) reader.take(entity, words, (spoken) => spoken);
  reader.takeAll('VK_StandardFields', fields, (from) => isFreeText(from) || (isCall && from < verbEnd));
  reader.takeAll('VK_StandardObjects', objects, isFreeText);
  reader.takeAll('VK_StandardChild', children, isFreeText);
  // "Move the close date" isn't about an appointment.
  const isFieldChange = isChange && hasField;
  // Implied types, then "see", then misspellings are each tried only while no type has been found,
  // so "which deals are closing" yields a single type.
  if (!reader.has('VK_StandardObjects') && !isFieldChange) reader.takeAll('VK_StandardObjects', implied, isFreeText);
  if (!reader.has('VK_StandardObjects') && intent === 'Create Sales Records') {
    reader.takeAll('VK_StandardObjects', { appointments: 'see' }, isFreeText);
  }
  if (!reader.has('VK_StandardObjects')) {
    reader.take('VK_StandardObjects', word, (_, written, from) =>
      isFreeText(from) ? undefined : findMisspelt(written),
    );
  }
  if (intent === 'Attach File') reader.take('VK_EmailFields', 'attach|upload', () => 'Attachment');
  reader.take('VK_AppointmentNextCurrent', 'next|current|now', (words) => (words === 'next' ? 'next' : 'current'));
  reader.take('VK_Overdue', 'overdue|late', () => 'overdue');
  // Follows dates and times, so their digits are already gone.
  reader.take('NUMBER', '\\d{2,}(?:[.,]\\d+)*|\\d+(?:[.,]\\d{3})+', (words) => readAmount(words));
  reader.take(
    'VK_Operators',
    'above|over|more than|at least|below|under|less than|at most|up to|after|before|by|until|since',
    (words) => words,
  );
  reader.take('STOPWORDS', stopwords, (words) => words);
  // A query such as "4" isn't a name, although the pass for bare numbers leaves single digits
  // behind.
  if (!answer && !/^\s*\d+\s*$/.test(query)) {
    // In the user's own text, only capitalized words are names.
    const name = '\\p{Lu}[\\p{L}\\p{N}&.-]*[\\p{L}\\p{N}]';
    // Without the "i" flag, since `\p{Lu}` would match small letters too.
    reader.take(
      'VK_RecordName',
      `${name}(?: ${name})*`,
      (_, written, from) => (isFreeText(from) ? written : undefined),
      'gu',
    );
    // Words of a name are joined by one space, optionally after a comma. Blanked words leave wider
    // gaps, so "Tralee Cider in Bandon" becomes two names.
    reader.take('VK_RecordName', `${word}(?:,? ${word})*`, (_, written, from) =>
      isFreeText(from) ? undefined : written,
    );
  }
  return toAnswer(
    query,
    intent ??
      (reader.matches.some(({ entity }) => entity === 'VK_StandardFields') ? 'Get Fields' : 'Get Sales Records'),
    reader.matches,
  );
}

function toAnswer(query: string, intent: string, matches: readonly EntityMatch[]): JsonObject {
  const entities = [...new Set(matches.map(({ entity }) => entity))];
  const matchesOf = (entity: string) =>
    matches.filter((match) => match.entity === entity).sort((one, other) => one.from - other.from);
  const fullMatches = entities.map((entity) => [
    entity,
    matchesOf(entity).map(({ value, from, words }) => ({
      beginOffset: from,
      endOffset: from + words.length,
      entityName: entity,
      originalString: words,
      type: entity,
      value,
      primaryLanguageValue: value,
      canonicalName: typeof value === 'string' ? value : words,
    })),
  ]);
  return {
    query,
    entityMatches: Object.fromEntries(entities.map((entity) => [entity, matchesOf(entity).map(({ value }) => value)])),
    fullEntityMatches: Object.fromEntries(fullMatches),
    intentMatches: { summary: [{ score: 1, intent }] },
  };
}
