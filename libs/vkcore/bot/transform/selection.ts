import type { UserSelection } from '../contract/botQueryRequest.ts';
import type { BotEntities, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';

const ordinals = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth', 'seventh', 'eighth', 'ninth', 'tenth'];

const shortOrdinal = '\\d{1,2}(?:st|nd|rd|th)';

/** Reads words such as "second" or "2nd". 0 for other words. */
const readOrdinal = (word: string): number =>
  new RegExp(`^${shortOrdinal}$`, 'i').test(word)
    ? Number.parseInt(word, 10)
    : ordinals.indexOf(word.toLowerCase()) + 1;

const dayNames = [
  ...ordinals,
  ...'eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth'.split(
    ' ',
  ),
  ...ordinals.slice(0, 9).map((name) => `twenty ${name}`),
  'thirtieth',
  'thirty first',
];

/** Returns the day of the month in "no, sorry, the eighth". 0 if the utterance contains anything else. */
export function readDayOfMonth(utterance: string): number {
  const [, words = ''] =
    /^(?:(?:no|nah|oh|ah|sorry|actually|wait|i meant?|make it|on)[\s,]+)*the ([a-z]+(?:[ -][a-z]+)?|\d{1,2}(?:st|nd|rd|th))[\s.!]*$/i.exec(
      utterance.trim(),
    ) ?? [];
  return Number.parseInt(words, 10) || dayNames.indexOf(words.toLowerCase().replace('-', ' ')) + 1;
}

/** Returns the number that the user chooses from a list, with digits or as "the second one". -1 if there is none. */
export function readIndex(utterance: string): number {
  const text = utterance.trim().toLowerCase();
  const digits = /^#?(\d{1,3})[.)]?$/.exec(text);
  if (digits) return Number(digits[1]);
  const [, ordinal = ''] = /^(?:the )?([\p{L}\d]+)(?: one)?$/u.exec(text) ?? [];
  return readOrdinal(ordinal) || -1;
}

const ordinalPattern = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:(?:the )?(?:(${ordinals.join('|')}|${shortOrdinal})|(last))(?: one(?:['’]?s(?= \\p{L}))?|(?<=the \\w+)(?=[.!?]*$| (?:as|to|until|on|for|at|tomorrow|due|closing)\\b))|(?:number |#)(\\d{1,2}))(?![\\p{L}\\p{N}])`,
  'iu',
);

/** Matches "the other one", also in "move the other one to Friday". */
export const otherPattern =
  /\bthe other(?:s(?=[\s.!?]*$)| (?:ones?|fella|fellow|guy|lad|man|woman|lady|person)(?=[\s.!?]*$| (?:as|to|until|on|for|at|by|due|done|that|about)\b)|(?=[\s.!?]*$))/i;

/**
 * Finds words such as "the second one" in a longer sentence. Returns the number in a list with `count` entries, and the
 * position of the words. After a choice from two records, "the other one" is the one that wasn't `chosen`.
 */
export function findOrdinal(utterance: string, count: number, chosen = 0) {
  const other = otherPattern.exec(utterance);
  if (other && count === 2 && chosen > 0) {
    return { index: 3 - chosen, from: other.index, to: other.index + other[0].length };
  }
  const next = /(?<=^|\s)(?:the )?next(?: one)?(?=[\s.!?]*$)/i.exec(utterance);
  if (next && chosen > 0 && chosen < count) {
    return { index: chosen + 1, from: next.index, to: next.index + next[0].length };
  }
  const first = /^(?:(?:and|so|ok)[\s,]+)*which(?: one| of them)?(?:['’]?s| is| comes) (?:up )?first[\s?.!]*$/i.exec(
    utterance,
  );
  if (first) return { index: 1, from: 0, to: utterance.length };
  const match = ordinalPattern.exec(utterance);
  if (!match) return undefined;
  const [words, ordinal = '', last, digits] = match;
  const index = last ? count : Number(digits ?? readOrdinal(ordinal));
  return { index, from: match.index, to: match.index + words.length };
}

/** Orders of the assistant service, and the beginnings of their adjectives. */
const orders = [
  ['largest', 'larg|bigg|high|dear'],
  ['smallest', 'small|cheap|low'],
  ['newest', 'new'],
  ['oldest', 'old'],
  ['earliest', 'earli|soon'],
  ['last', 'lat'],
] as const;
const orderedOnePattern = new RegExp(
  `\\bthe (?:one with the )?(${orders.map(([, starts]) => starts).join('|')})(?:e?r|e?st) (?:one|of (?:them|those|these|the two)|(?<=one with the \\p{L}+ )\\p{L}+)(?!\\p{L})`,
  'iu',
);

/** Finds words such as "the bigger one". Returns the order in which the record is the first, and the position of the words. */
export function findOrder(utterance: string) {
  const match = orderedOnePattern.exec(utterance);
  const [order] = orders.find(([, starts]) => starts.split('|').includes(match?.[1]?.toLowerCase() ?? '')) ?? [];
  return match && order ? { order, from: match.index, to: match.index + match[0].length } : undefined;
}

const commandPattern =
  /^(?:please )?(?:show|find|get|give|tell|list|open|display|search|look|(?:who|whose|what|when|where|which|how)(?:['’]?s|['’]?re)?)\b/i;

/** Whether the utterance is a new request, whatever the assistant has asked. */
export const isCommand = (utterance: string): boolean => commandPattern.test(utterance.trim());

/**
 * Whether the user wants to continue in the form of a new record. With `hasOtherRecord`, "open it" can mean another record,
 * so the user has to say "continue" or mention the form.
 */
export const isOpeningForm = (utterance: string, hasOtherRecord: boolean): boolean =>
  /^(?:(?:please|yes|ok(?:ay)?|can you|let me|let['’]?s)\b[\s,]*)*(?:(?:re)?open|show|continue|resume|carry on|go (?:on|back)|back)\b(?:\s+(?:me|in|to|with|it|this|that|the|form|again|please)\b)*[.!?]*$/i.test(
    utterance.trim(),
  ) &&
  (!hasOtherRecord || /\b(?:form|continue|resume|carry on)\b/i.test(utterance));

/**
 * Matches what precedes the new value in "move the visit to Killaloe to Friday" and "make it urgent". The "to" in
 * "quarter to four" belongs to the value.
 */
export const newValueStart =
  /(?<!\b(?:quarter|minutes|(?:it|at|for) (?:five|ten|twenty))) (?:to|as|until) (?!(?<=\b(?:visit|trip) to )(?!(?:quarter|five|ten|twenty)\b).* to )|^(?:make|mark|set) (?:it|this|that) /i;

export const movingVerbs = 'move|reschedule|postpone|delay|put|push|shift|bring|pull';

/** Whether the utterance moves the record that the conversation is about to another time, as in "push it back an hour". */
export const movesRecord = (utterance: string): boolean =>
  new RegExp(`\\b(?:${movingVerbs}) (?:it|this|that)\\b`, 'i').test(utterance);

/** Returns the new name in "call it Buy butter" or "rename it to Buy butter". */
export const findNewTitle = (utterance: string): string | undefined =>
  /\b(?:rename it(?: to)?|call it(?! (?:now|back|again|please|today|tomorrow|off)\b)) (\p{L}.*?)[.!]*$/iu.exec(
    utterance,
  )?.[1];

/** Whether the utterance changes the record that the conversation is about, as in "make it Thursday". */
export const changesRecord = (utterance: string): boolean =>
  movesRecord(utterance) ||
  findNewTitle(utterance) !== undefined ||
  /\b(?:make|change|set) (?:it|this|that)\b/i.test(utterance);

/** Whether an utterance continues the last request, as in "and next week?". */
export const continuesRequest = ({ query }: IBotResponse): boolean =>
  /^(?:(?:ok|so|and|or|but|no|thanks|thank you|great|right|well)[\s,.!]+)*(?:and|or|(?:what|how) about)\b/i.test(
    query.trim(),
  );

const showPattern =
  /^(?:(?:(?:what|how) about|what['’]?s|what is|please|and|no|nah|sorry|actually|ok|then|can|could|you|i|mean|want|open|show|tell|give|get|take|choose|pick|select|for|me|up|about|it|this|that|them|him|her)\b[\s,]*)*[.!?]*$/i;

const questionPattern =
  /^(?:(?:and|so|ok|but)[\s,]+)*(?:(?:what|who|whom|whose|where|when|why|which|how)(?:['’]?s|['’]?re)?|is|are|was|were|do|does|did|have|has|am)\b/i;

/** Whether an utterance is a question, which never contains a new value for a record. */
export const isQuestion = (utterance: string): boolean => questionPattern.test(utterance.trim());

const filterStart = /^(?:(?:and|but|no)[\s,]+)?(?:only|just)\b(?: the\b)?\s*/i;

/** Whether the user filters the shown list, as in "only the creameries". */
export const isFiltering = (utterance: string): boolean => filterStart.test(utterance.trim());

/** Whether an utterance can only mean a record of the shown list, as in "the one in Bandon" or "show the Kerrigan one". */
export const isOneOfList = (utterance: string): boolean =>
  /^(?:(?:no|and|sorry|actually|show(?: me)?|open)[\s,]+)*the (?:(?:one|guy|man|woman|lady) (?:in|at|with|from|for)\b|(?:[\p{L}’'&-]+ ){1,4}one[\s?.!]*$)/iu.test(
    utterance.trim(),
  );

/** Shortens "only the creameries" to "creameries". */
export const withoutFilterStart = (utterance: string): string => utterance.trim().replace(filterStart, '');

/** Whether the user only wants to see a record. */
export const isShowing = (utterance: string): boolean => showPattern.test(utterance.trim());

const newRecord =
  '(?:the|that|this|my) (?:new )?(?:task|to-?do|reminder|appointment|meeting|visit|call(?: report)?|report|note|record)';
const approval =
  'right|correct|good|fine|ok(?:ay)?|perfect|great|grand|lovely|brilliant|super|excellent|sound|cool|spot on|wonderful';
const yesPhrases =
  `(?:save|confirm|keep) ${newRecord}|` +
  `y|do|ye+[sahp]*|yse|ya+h?|yup|aye|sure|k|ok(?:ay)?|all ?right|${approval}|exactly|absolutely|definitely|of course|certainly|by all means|` +
  'affirmative|go ahead|go for it|go on(?: then)?|fire away|work away|please(?: do)?|save|confirm|(?:do|save|create|add|confirm|keep|log) (?:it|that|this)|good (?:man|woman|stuff|job)|' +
  `(?:(?:it|that|this)(?:['’]?s| is| looks| sounds| would be)|is) (?:all )?(?:${approval}|it)|(?:it|that|this) (?:works|will do)|(?:looks|sounds|all) good`;
const noPhrases =
  `(?:discard|scrap|drop) ${newRecord}|` +
  "no|n|nope|negative|nah|no way|no need|neither|none(?: of (?:them|these|those))?|not (?:now|today|yet|really)|rather not|(?:wait,? )?don['’]?t(?: (?:do|save|create|add|keep|log|bother)(?: (?:it|that|this|with (?:it|that)))?)?|no bother|" +
  'do not (?:do|save|create|add|keep|log) (?:it|that|this)|(?:discard|drop|delete|scrap|leave|strike|scratch|undo) (?:it|that|this)|discard|undo|take (?:it|that|this) back';
/** Words that don't change the meaning of a yes or no. */
const fillerWords =
  'you know what|so|em|eh|hmm|yeah no|(?:many )?thanks?(?: very much| a lot)?|thank you|ta|cheers|ty|please|now|then|just|well|ah|oh|actually|i said|for me|love|pet|dear|mate|boss';

/** Matches texts that consist of the phrases and fillers, and contain at least one of the phrases. */
const createReplyPattern = (phrases: string) => {
  const separator = '[\\s,.!;–-]+';
  const fillers = `(?:(?:${fillerWords})${separator})*`;
  return new RegExp(`^${fillers}(?:${phrases})(?:${separator}(?:${phrases}|${fillerWords}))*[\\s,.!]*$`, 'i');
};
const yesPattern = createReplyPattern(yesPhrases);
const noPattern = createReplyPattern(noPhrases);
const approvalPattern = createReplyPattern(`${approval}|k|all ?right`);

/**
 * Whether a reply such as "grand" or "ok" only accepts what was said before. If the user has just said "no", it isn't a
 * clear yes.
 */
export const isOnlyApproval = (utterance: string): boolean => approvalPattern.test(utterance.trim());

/** Whether the user confirms a new record with "create". Otherwise, this begins another one. */
export const isOnlyCreate = (utterance: string): boolean => /^create[\s.!]*$/i.test(utterance.trim());

/** Returns the answer to a yes-or-no question. Undefined for replies that say anything else, such as "yes, on Monday". */
export function readYesOrNo(utterance: string): 'YES' | 'NO' | undefined {
  const text = utterance.trim();
  if (noPattern.test(text)) return 'NO';
  return yesPattern.test(text) ? 'YES' : undefined;
}

/**
 * Whether the user wants to discard a new record, when asked for confirmation. "Delete it" then means yes, and "save it"
 * means no.
 */
export const isDiscarding = (utterance: string, yesOrNo: 'YES' | 'NO' | undefined): boolean =>
  yesOrNo === 'YES'
    ? !/\b(?:save|keep|create|add|log|confirm)\b/i.test(utterance)
    : yesOrNo === 'NO' && /^(?:(?:please|just) )?(?:discard|drop|delete|scrap)\b/i.test(utterance.trim());

/** Whether a refusal such as "no, leave it" or "don't bother" is so clear that asking again would annoy the user. */
export const isClearRefusal = (utterance: string): boolean =>
  readYesOrNo(utterance) === 'NO' &&
  /\b(?:discard|drop|delete|scrap|leave|bother|don['’]?t save|no,? (?:thanks,? )?(?:please )?don['’]?t|no,? (?:thanks|thank you|ta|cheers))\b/i.test(
    utterance,
  );

/** Reads the choice from the text itself, because tapping a card only sends its number. */
export function readSelection(utterance: string, entities: BotEntities): UserSelection {
  const text = utterance.trim();
  const [answer] = textsOf(entities, 'Q_YesNo');
  const yesOrNo = readYesOrNo(text) ?? [answer].find((each) => each === 'YES' || each === 'NO');
  const standalone = textsOf(entities, BotEntity.STANDALONE_QUERY_ENTITY);
  const index = readIndex(text);
  return {
    ...(index >= 0 && { index }),
    ...(yesOrNo && { yes_no: yesOrNo }),
    ...(standalone.includes('searchAllResults') && { searchAllResults: true }),
    ...(standalone.includes('startNewSearch') && { startNewSearch: true }),
  };
}

/** Shortens "show me my accounts" to "my accounts", which can be the name of a list. */
export const withoutCommand = (utterance: string): string =>
  utterance
    .trim()
    .replace(/^(?:(?:please|can you|could you|what are|show|find|get|give|tell|list|open|display)\s+)+(?:me\s+)?/i, '')
    .replace(/[.!?]+$/, '');

/** Whether the user wants to leave a field empty. */
export const isSkip = (utterance: string): boolean =>
  /^(?:skip(?: (?:it|that|this))?|leave (?:it )?(?:out|empty)|none)[.!]*$/i.test(utterance.trim());

const beforeDismissal =
  "oh|ah|er|eh|em|hmm|no|nah|nope|ok(?:ay)?|well|right|look|actually|wait|hang on|hold on|sorry|please|just|so|yeah|let['’]?s|thanks|you know what|i think|we['’]?ll";
const dismissals = [
  '(?:cancel|forget(?: about)?|stop)(?: (?:it|that|this))?|call (?:it|that|this) off|never ?mind(?: (?:it|that|this|about (?:it|that)))?',
  'restart|start (?:over|again)',
  "(?:it )?does(?:n['’]?t| not) matter",
  '(?:leave|skip|scrap|bin|get rid of) (?:it|that|this)(?: (?:be|alone))?',
  "(?:don['’]?t|do not) (?:bother|worry)(?: (?:about|with) (?:it|that|this))?|no bother|not worth (?:it|the bother)",
  "i (?:don['’]?t|do not|won['’]?t) (?:need|want) (?:it|that|this)|(?:there['’]?s )?no need(?: for (?:it|that|this))?|i(?:['’]?ve)? changed my mind",
].join('|');
/** A reason must not ask for something else, as in "forget it, I want it on Friday". */
const dismissalReason =
  "(?!.*\\b(?:save|keep|want|make|change|put|add|book|call|instead|but)\\b)(?:he|she|they|it|i|we|that|there)(?:['’]|\\b).*";
const cancelPattern = new RegExp(
  `^(?:(?:${beforeDismissal})\\b[\\s,.!–-]*)*(?:${dismissals})(?:,? (?:so|then|now|for now|any ?more|after all|actually|please|thanks|thank you))*(?:[,.;–-]+\\s*${dismissalReason})?[\\s.!]*$`,
  'i',
);

/**
 * Whether the user wants to cancel, also with a reason, as in "never mind, he's away" or "leave it, they're not
 * serious".
 */
export const isCancel = (utterance: string): boolean => cancelPattern.test(utterance.trim());

/** Whether the user takes back the last change, as in "undo that" or "no, put it back". */
export const isUndoing = (utterance: string): boolean =>
  /^(?:(?:oh|ah|no|sorry|actually|wait|oops|please|can you|i)[\s,]+)*(?:(?:undo|revert|reverse|take back)(?: (?:it|that|this|(?:the|my) last (?:one|change)))?|(?:take|put|change|move|set|switch) (?:it|that|this) back(?: (?:to )?(?:what|how|where|the way) it was)?)(?: (?:again|please))*[\s.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user doesn't want to send the message that was opened, as in "no, don't send it". */
export const isKeepingDraft = (utterance: string): boolean =>
  /^(?:(?:no|nope|oh|wait)[\s,]+)*(?:don['’]?t|do not)[\s.!]*$|^(?:(?:no|oh|wait|sorry|actually|please|stop)[\s,]+)*(?:(?:don['’]?t|do not) (?:send|text|e-?mail|message)|(?:cancel|delete|stop|scrap|discard|undo)) (?:it|that|this|him|her|them|the (?:text|message|e-?mail))[\s.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user says that nobody has answered the call. */
export const isUnanswered = (utterance: string): boolean =>
  /^(?:(?:oh|ah|no|sorry|ok|damn|it|that|he|she|they|i|there['’]?s|there was)[\s,]+|(?:it|he|she|they)['’]?(?:s|re) )*(?:no (?:answer|reply|joy|luck)|(?:not|isn['’]?t|aren['’]?t|didn['’]?t|did not|won['’]?t|wouldn['’]?t|never|doesn['’]?t) (?:answer(?:ed|ing)?|pick(?:ed|ing)? up|there)(?: (?:it|the phone|me|his phone|her phone))?|(?:went |got |goes |going )?(?:straight )?(?:to )?(?:the |his |her |their )?(?:voice ?mail|answering machine)|rang out|engaged|(?:couldn['’]?t|can['’]?t) (?:get|reach)(?: (?:him|her|them|through))?)[\s.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user asks for the rest of a list, as in "what else", "how many are left" or "is there anybody else". */
export const asksForRest = (utterance: string): boolean =>
  /^(?:(?:and|so|ok(?:ay)?|great|right)[\s,]+)*(?:what(?:['’]?s| is)? (?:else|left|remaining)(?: (?:is there|have i|to do|is (?:due|overdue|open|on)))?|who else(?: is there)?|how many (?:(?:are|is) (?:there )?(?:left|now|still open|remaining)|(?:have i|do i have|i have)(?: got)? (?:left|now))(?: now)?|any(?:thing|body|one) else|any others|(?:is|are) there (?:any(?:thing|body|one) else|any others))(?: there)?[\s?.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user only says thanks, as in "great, thanks a lot". */
export const isThanking = (utterance: string): boolean =>
  /^(?:(?:ok(?:ay)?|great|grand|perfect|lovely|brilliant|super|good|cool|no|yes|(?:that|it)['’]?s (?:all|it|great|grand|perfect)|all good)[\s,.!]+)*(?:many )?(?:thanks|thank you|cheers)(?: (?:a lot|a million|very much|so much|again|for (?:that|your help)))*[\s.!]*$/i.test(
    utterance.trim(),
  );

/** Whether the user asks if a record was saved, as in "did you save it". */
export const asksAboutSave = (utterance: string): boolean =>
  /^(?:(?:so|ok(?:ay)?|and|but|wait)[\s,]+)*(?:(?:did|have) (?:you|it|that|i|we) (?:get )?saved?(?: (?:it|that|this|any(?:thing)?|something|the \p{L}+))?|(?:is|was) (?:it|that|this|the \p{L}+) saved)(?: (?:now|already|yet))?[\s?.!]*$/iu.test(
    utterance.trim(),
  );

/** Whether the user asks if the last record still exists, as in "is it still there". */
export const asksIfThere = (utterance: string): boolean =>
  /^(?:(?:so|ok(?:ay)?|and|but|wait)[\s,]+)*(?:is|are) (?:it|that|this|they) still (?:there|here|on|in there|on (?:the|my) list)[\s?.!]*$/i.test(
    utterance.trim(),
  );

/** Whether a reply begins with a no, as in "no, I'll do it myself". It can also be a correction. */
export const beginsWithNo = (utterance: string): boolean =>
  /^(?:(?:ah|oh|eh|em|well|hmm|actually)[\s,]+)*(?:no|nah|nope)\b(?!.*\b(?:save|keep|yes|wait|h[ao](?:ng|ld) on)\b)/i.test(
    utterance.trim(),
  );

/** Whether the user wants to see the next page of a list. */
export const isAskingForMore = (utterance: string): boolean =>
  /^(?:(?:please|can you|could you|show|see|give|load|list|display|me|any|some|the|what about|and)\s+)*(?:more|next page|next ones?|rest|others)(?:,? please)?[.!?]*$/i.test(
    utterance.trim(),
  );
