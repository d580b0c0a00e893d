/*
 * Builds one table of named slots, each of which reads a piece of a request, such as a date
 * condition, an amount condition or a list of records. Slots refer to each other by name across
 * the groups below: `object` can be a `list`, a `list` can end in `conditions`, and a `condition`
 * can hold a `dateFilter` or an `amountFilter`. Repetition comes from slots that end in an
 * optional use of themselves, as `opening` and `qualities` do. The groups are merged into one
 * object before they become readers, so a name has to be unique among them.
 */
import { phraseSlots, type Reader, type Slots, valueSlot, wordSlot } from './notation.ts';

/** Words without a meaning of their own, before and after a request. */
const politeness = {
  opening:
    '(please|hi|hello|hey|ok|okay|so|well|right|and|oh|just|also|then|now|good (morning|afternoon|evening)|(can|could|would|will) you|' +
    'can i|could i|i (would like|want|need|have) to|i would like you to|let me|let us|kindly) [{opening}]',
  closing: '(please|thanks|thank you|thank you very much|cheers|now|then|again|for me|if you can|ok|okay) [{closing}]',
};

/** When something is: conditions of a search. */
const dateConditions = {
  days: '{period}|{day}|<half=pm: {day=tonight}>',
  dateFilter:
    '[on|in|for|during|from|over|within] {days}|<operator=by: by|until|till|up to> {days}|<operator=before: before> {days}|' +
    '<operator=after: after> {days}|<past: <operator=since: since> {days}>',
};

/**
 * Conditions on an amount. The operator is a fixed value that stands for several wordings, so "at
 * least 50k" and "50k or more" both give `gte` with 50k. A range has no operator: "between 10k and
 * 50k" gives 10k as `amount` and 50k as `endAmount`, which is read in the same way as an amount
 * but kept under its own name.
 */
const amountConditions = {
  amountFilter:
    '<operator=over: over|above|more than|greater than|bigger than|higher than|larger than> {amount}|' +
    '<operator=under: under|below|less than|smaller than|lower than> {amount}|' +
    '<operator=gte: at least> {amount}|<operator=lte: at most|up to> {amount}|{amount} <operator=gte: or more>|' +
    '(between|from) {amount} (and|to|-) {endAmount=amount}',
};

/** Lists of records, such as "my open deals with Gerard over 50k". */
const lists = {
  mine: '<mine: my>',
  every: '(all|every) [of] [{mine}|our|the]|any of {mine}|{mine}|our|the|any|some|a|an',
  quality:
    '<open: open|active>|<completed: completed|finished|done>|<won: won>|<lost: lost>|<overdue: overdue|late>|' +
    '<next: next>|<next=last: last|latest|most recent|previous>|<next=current: current>|<upcoming: upcoming>',
  qualities: "({quality}|{parent=record} 's|{record}|{days} ['s]) [{qualities}]",
  condition:
    '(in|from|based in|located in) {town}|(with|at|for|of|from|by|involving) {parent=record}|(with|for|of) {him}|' +
    '[{being}] {quality}|[{being}] [{happening}] {dateFilter}|[{being}] [worth|valued at|with a value of] {amountFilter}|worth {amount}|' +
    '(called|named) {record}',
  being: '(that|which|who) (are|is)|are|is|that',
  happening:
    'due|closing|close|closes|which close|ending|starting|scheduled|planned|happening|taking place|coming up|logged|that (i|we) have|i have',
  conditions: '{condition} [{conditions}]',
  tail: '(do|have) (<mine: i>|we) [have|got]|are there|is there|(<mine: i>|we) have [got]|<mine: i own>|exist',
  list: '[{every}] [{qualities}] {type} [{record}] [{tail}] [{conditions}]',
};

/** One record, such as "it", "the second one" or "the meeting with Gerard". */
const objects = {
  one: '{position}|{position} {type}',
  object: '{it}|{one}|{record}|{list}',
  ask: '<ask: (show|find|list|get|give|display|see|view|open|fetch|pull up|bring up|look up|look for|search for|search|check|tell) [me|us] [about]>',
};

/** When a new record begins or is due. */
const moments = {
  daytime: '[in the] (<half=am: morning>|<half=pm: afternoon|evening>)',
  onDay: '[on|by|for|due|due on|due by] {days}',
  until: '(to|until|till|-) {endTime=clock}|for {length}',
  atTime: '(at|around|from|for|by) {clock} [{until}]|{exactTime} [{until}]|in {delay=length}',
  moment: '{onDay} {daytime} {atTime}|{onDay} [{atTime}]|{atTime} [{onDay}]',
};

/** Values of a new opportunity, in any order. */
const deals = {
  dealDetail:
    '(for|with|at|from) {parent=customer}|[worth|of|for|at] {amount}|[closing|that closes|which closes|due] [on|in|by] {days}|' +
    '(called|named|:) {newName}',
  dealDetails: '{dealDetail} [{dealDetails}]',
};

/** Replies to questions. */
const replies = {
  yes:
    'yes|y|yep|yup|yeah|yea|yes please|sure|sure thing|ok|okay|all right|alright|right|correct|exactly|absolutely|definitely|of course|certainly|' +
    'go ahead|go for it|do it|please do|confirm|(save|create|add|confirm|keep|log|send) (it|that|this)|save|perfect|fine|great|grand|lovely|' +
    "brilliant|super|excellent|good|(it|that|this) 's (right|correct|fine|good|ok|okay|perfect|great)|looks good|sounds good|all good|i do|just",
  no:
    'no|n|nope|nah|no way|not now|not today|not yet|not really|rather not|i do not|do not [(do|save|create|add|keep|log|send) [it|that|this]]|' +
    '(discard|drop|scrap) (it|that|this)',
};

/** Reads a number with at least six digits, in any groups, or a short one such as "112". */
const phoneNumber: Reader = (sentence, at) => {
  // Takes the longest run of words that are digits or a single "+" or "-". Past the last word the
  // text falls back to '', which fails the test and ends the loop. Digits are counted over the
  // whole run, so "087 123 4567" passes with ten and "12 34 56" with six, while "250" gives no
  // reading. With no number at this position the run is empty and fails too. Signs don't count as
  // digits, but the value is the text of the run, not the stripped digits.
  let end = at;
  while (/^(?:\d+|[+-])$/.test(sentence.words[end]?.text ?? '')) end++;
  const value = sentence.textOf(at, end);
  const digits = value.replace(/\D/g, '');
  const isNumber = digits.length >= 6 || /^(?:112|999)$/.test(digits);
  return isNumber ? [{ end, found: [{ slot: 'phoneNumber', value, from: at, to: end }] }] : [];
};

/**
 * Joins the readers written in code with those made from patterns. A later spread replaces an
 * earlier slot of the same name, so a new slot needs a name that isn't used above. `shortNumber`
 * takes one or two digits and turns them into a number: "07" becomes 7, and "100" is refused.
 * `email` checks for an "@" and nothing more. For `position`, "number 3" and "# 3" both lead to
 * the value of `digits`, and the -1 of "the last one" is not a count from the start, so code that
 * uses a position must handle it separately.
 */
export const phrases: Slots = {
  phoneNumber,
  ...phraseSlots({
    ...politeness,
    ...dateConditions,
    ...amountConditions,
    ...lists,
    ...objects,
    ...moments,
    ...deals,
    ...replies,
  }),
  ...wordSlot('shortNumber', (word) => (/^\d\d?$/.test(word) ? Number(word) : undefined)),
  ...wordSlot('email', (word) => (word.includes('@') ? word : undefined)),
  /** Place in a list. The last one is -1. */
  ...valueSlot<number, { readonly nth: number; readonly digits: number }>('position', [
    ['the {nth} [one]', ({ nth }) => nth],
    ['[the] number {digits}|# {digits}', ({ digits }) => digits],
    ['the last one', () => -1],
  ]),
};
