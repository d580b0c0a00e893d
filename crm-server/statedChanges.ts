import { toDifference, withPercentages } from './amountChanges.ts';
import {
  actor,
  amount,
  begin,
  directions,
  fields,
  fieldValues,
  meeting,
  moment,
  pastVerbs,
  record,
  verbs,
} from './changeWords.ts';
import { createPattern } from './longPatterns.ts';
import { toShortChange } from './shortChanges.ts';
import { dayWords, timeWords } from './spokenTimes.ts';

/** Matches a new value at the end of an utterance, and what the user adds to it. */
const endsWith = (value: string) =>
  createPattern(
    `(?<![\\p{L}\\p{N}€$£.,:])(?<value>${value})(?![\\p{L}\\p{N}])(?: (?:now|instead|please|thanks|already|pls|in the end|altogether|(?:at )?(?:the )?same time))*(?<remark>[,.;] .*)?[\\s.!]*$`,
    'isu',
  );
const values = [amount, Object.values(fieldValues).join('|'), moment].map(endsWith);

/** Matches what precedes the new value in "they knocked the cold room down to 35k". */
const command = new RegExp(
  `${begin}(?:${actor}(?:${pastVerbs}|do)|let['’]?s do|start|begin|${verbs}) (?<record>${record})(?: ${directions})*(?: (?:to|at|as|for|until|into|by|on))*$`,
  'isu',
);
/** Matches what precedes it in "the cold room deal went up to 80k" or "the quote can wait until Friday". */
const statement = new RegExp(
  `${begin}(?<record>${record})(?<link>(?:['’](?:s|ll)| (?:is|are|was|has|will|would|should|can|needs?|got|gone|goes|went|moves|now|closes|starts|begins|moved|slipped|dropped|jumped|fell|rose)|,|:)` +
    `(?: (?:is|are|has|have|had|been|be|got|gone|went|now|only|just|actually|closes?|closing|moved?|pushed|delayed|deferred|postponed|changed|slipped|dropped|wait|worth|valued|at|to|on|until|till|for|by|as|in|an?|of|new|put it|make it|${fields}|${directions}))*)$`,
  'isu',
);

// In "lost the Blast chiller, Bandon deal", the comma belongs to the name.
const ending = '(?<remark>[,.;] (?![^?,]* (?:deal|opportunity)[\\s.!]*$).*)?[\\s.!]*$';
/** Matches changes whose verb contains the new value. */
const outcomes = Object.entries({
  done: `(?:${actor}(?:done|finished|completed|did|sorted)|finished|done with|(?:(?:you|i) can )?(?:tick|cross|check|strike) off|complete|finish|close out|close(?=.*\\b(?:task|to-?do)\\b)) (?<record>${record})`,
  won: `(?:${actor}?won|${actor}(?:landed|got(?=.*\\bdeal\\b))) (?<record>${record})`,
  lost: `${actor}?lost (?<record>${record})`,
  canceled:
    `call off (?<record>${record})|drop (?<canceled>(?=.*\\b${meeting}\\b)${record})|` +
    // "Cancel the boning hall measurements". Times such as "cancel my 2 o'clock" need the word "meeting".
    `(?:cancel|scrap) (?<listed>(?!.*\\b(?:deal|opportunity|lead|account|customer|contact|order|contract)\\b)(?!(?:the|my|our) (?:${timeWords}|\\d))${record})`,
  qualified: `qualify (?<record>${record}|it|that)`,
  rejected: `reject (?<record>(?=.*\\blead\\b)${record}|it|that)`,
  retired: `(?:retire|close|kill) (?<record>(?=.*\\blead\\b)${record})|retire (?<listed>it|that)`,
}).map(([value, pattern]) => [value, createPattern(`${begin}(?:${pattern})${ending}`, 'isu')] as const);

/** Matches "Tralee Cider aren't interested anymore, close the lead". */
const lostInterest =
  /^(?<customer>.+?) (?:are|is|was|were)(?:n['’]?t| not| no longer) interested(?: any ?more| any longer)?[,.;]? (?:so |and |please |can you )*(?:close|retire|drop|kill|bin) (?<record>(?:the|their|that|this) (?:[^?,.;]{2,40} )?lead.*?|it|that)[\s.!]*$/isu;

/** Matches the reason in "Eoin can't make Monday, move our visit to Tuesday". It says whose visit it is. */
const reason = new RegExp(
  `^(?<name>\\p{Lu}[\\p{L}’'-]*?(?: \\p{Lu}[\\p{L}’'-]*?)?)(?:['’]s| (?:can|is|has|will|won|wants|needs|asked)(?!\\p{L}))[^,?]*, (?:so |please |(?:can|could) (?:you|we) )*(?<verb>move|push|reschedule|postpone|change) (?:our|the|my) (?<type>${meeting})(?= (?:to|until|for|back)\\b)`,
  'u',
);

/** Matches the space before a reason that follows without punctuation, as in "cancel the site walk aoife is sick". */
const reasonAtEnd =
  / (?=(?:(?:because|since|as|cause) )?(?!(?:that|which|who|to|is|are|was|has|the|my|our|now|and|it|deal|lead|task|visit|meeting|appointment|call|opportunity)(?!\p{L}))\p{L}[\p{L}’'-]*?(?:['’](?:s|re|ve|d|ll)| (?:is|are|was|were|has|have|had|can['’]?t|cannot|won['’]?t|wants?|asked|went|said|needs?|didn['’]?t|got)) \p{L})/giu;

/** Matches the first word of "that deal". */
const thatRecord =
  /(?<=^(?:(?:and|so|ok|well|we|i|\p{L}+) )?)(?:that|this) (?=(?:deal|opportunity|lead|task|to-?do|meeting|appointment|visit|call)(?!\p{L}))/iu;

/** Matches the old day in "move the visit from Tuesday to Wednesday". It says which visit. */
const findOldDay = createPattern(`(?<=^(?:${verbs}) .*) from (${dayWords}) to (?=(?:${dayWords})(?!\\p{L}))`, 'iu');

const secondRequest =
  /^((?!.*\b(?:subject|name)\b).{8,}?)((?:,| and| then)+ (?:remind me|(?:text|message|e-?mail|ring|call|tell|let) (?!it\b|me\b)\p{L}+|(?:add|create|put in|book|schedule|set up) (?:an?|another|one))\b.*)$/isu;

/** Matches remarks that only repeat the change, as in "the drawings are sorted, tick it off". */
const repetition = /^[,.;] (?:so |and |please |(?:can|could) you )*\p{L}+ (?:it|that)(?: off| down| done)?[\s.!]*$/iu;

/** Matches the day in "the 8th of January ten". */
const dayAndHour = new RegExp(
  `^((?:${dayWords}),?) (?=(?:\\d{1,2}(?:[:.]\\d\\d)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)$)`,
  'iu',
);

const isField = (name: keyof typeof fieldValues, value: string) =>
  new RegExp(`^(?:${fieldValues[name]})$`, 'i').test(value);

/** Returns a plain request to change a record to a value. `link` contains the words between them. */
function describeChange(named: string, value: string, link = ''): string {
  const target = named
    .replace(/ (?:job|order|contract|project)(?=$| (?:in|at|with|for) )/i, ' deal')
    .replace(/ due$/i, '')
    // "The task to collect load data"
    .replace(/^(?:the|my) (task|to-?do|reminder) to (.+)$/i, 'the $2 $1')
    // The "to" in "the visit to Lough Derg" would begin the new value.
    .replace(/(?<=\b(?:visit|trip|call)) to /i, ' with ');
  const isLead = /\blead\b/i.test(target);
  if (isField('canceled', value)) return `Mark ${target} as canceled`;
  const change = (field: string, newValue = value) => `Change the ${field} of ${target} to ${newValue}`;
  if (isField('done', value)) return `Mark ${target} as completed`;
  if (isField('dead', value)) return change('status', isLead ? 'retired' : 'lost');
  if (isField('status', value)) return change('status');
  if (isField('rank', value)) return change('rank', value.replace(/^cold$/i, 'cool'));
  if (isField('stage', value)) return change('stage', value.replace(/^the | stage$/gi, ''));
  if (isField('priority', value)) return change('priority', value.replace(/ priority$/i, ''));
  const isAppointment = new RegExp(`${meeting}$`, 'i').test(target);
  const isDeal = /\bclos/i.test(link) || (!isAppointment && /\b(?:deal|opportunity)\b/i.test(target));
  if (new RegExp(`^${amount}$`, 'iu').test(value)) {
    const [, customer] = /^the credit limit (?:of|for|at) (.+)$/iu.exec(target) ?? [];
    if (customer) return `Change the credit limit of ${customer} to ${value}`;
    // Without the type, "the doors in Cork" would be a customer there.
    const deal = isDeal || isLead ? target : target.replace(/ (?=(?:in|at|with) )/i, ' deal ');
    return `Change the amount of ${deal} to ${value}`;
  }
  return isDeal
    ? change('close date')
    : `Push ${target} to ${value.replace(/^(?:at|around) /i, '').replace(dayAndHour, '$1 at ')}`;
}

/**
 * Returns a plain request for a change that the user describes in any word order, such as "the heat recovery deal in
 * Bandon slipped to March", "they knocked the cold room down to 35k" or "tick off the site drawings". Undefined for
 * other utterances.
 */
export function toChange(request: string): string | undefined {
  if (request.trim().endsWith('?')) return undefined;
  // "Eoin is sick so the reference visit is off"
  const [, excuse, consequence = ''] = /^([^?]{6,60}?),? so (?=(?:the|my|our) )([^?]+)$/iu.exec(request) ?? [];
  const resulting = excuse && toChange(consequence);
  if (resulting) return `${resulting}, ${excuse}`;
  for (const { index } of /[,.;:]/.test(request) ? [] : request.matchAll(reasonAtEnd)) {
    const change = toChange(request.slice(0, index));
    if (change) return `${change}, ${request.slice(index + 1)}`;
  }
  // "Mark the quote as done and remind me to call Ronan" is about two records.
  const [, first = '', next = ''] = secondRequest.exec(request) ?? [];
  if (next) {
    const change = toChange(first);
    return change && change + next;
  }
  const stated = withPercentages(request)
    .replace(thatRecord, 'the ')
    .replace(/\bclosed[ -](?=(?:won|lost)\b)/i, '')
    .replace(reason, '$<verb> the $<type> with $<name>');
  const oldDay = findOldDay(stated);
  const text = oldDay ? stated.replace(oldDay, ' on $1 to ') : stated;
  const change = toDifference(text) ?? toShortChange(text);
  if (change) return change;
  const { customer = '', record: lead = '' } = lostInterest.exec(text)?.groups ?? {};
  if (lead) {
    const isNamed = /^(?:it|that|they|he|she)$/i.test(customer) || !/^\S+ lead$/i.test(lead);
    return describeChange(isNamed ? lead : `the ${customer} lead`, 'retired');
  }
  const withRemark = (change: string, remark = '') => (repetition.test(remark) ? change : change + remark);
  for (const [value, findPattern] of outcomes) {
    const found = findPattern(text)?.exec(text)?.groups;
    const named = found?.record ?? found?.canceled ?? found?.listed;
    if (named) return withRemark(describeChange(named, value), found?.remark);
  }
  for (const findPattern of values) {
    const match = findPattern(text)?.exec(text);
    const before = text.slice(0, match?.index).trimEnd();
    const found = match && (command.exec(before) ?? statement.exec(before))?.groups;
    const { value, remark } = match?.groups ?? {};
    if (found?.record && value) return withRemark(describeChange(found.record, value, found.link), remark);
  }
  return undefined;
}
