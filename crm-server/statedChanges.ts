import { amountWords, readAmount } from './spokenAmounts.ts';
import { dayWords, durationWords, timeWords } from './spokenTimes.ts';

/** New values, by the field that contains them. */
const fieldValues = {
  stage: '(?:the )?(?:qualification|site survey|proposal|negotiation)s?(?: stage)?',
  status: 'won|lost|qualified|unqualified|retired|rejected',
  rank: 'hot|warm|cool|cold',
  priority: '(?:high|medium|normal|low|top) priority|urgent',
  done: 'done|completed?|finished|sorted|taken care of',
  canceled: 'cancell?ed|called off',
  dead: 'dead|gone cold|not happening',
};
const amount = `(?:${amountWords}|\\d{1,3}(?:[.,]\\d{3})+|\\d{4,})(?: ?euros?)?`;
const hour =
  '(?:\\d{1,2}(?:[:.]\\d\\d)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)(?! (?:percent|per cent|%))';
const day = `(?:${dayWords}|${durationWords}|next (?:week|month|year))`;
const time = `(?:${timeWords}|(?:at |around )?${hour})`;
const moment = `(?:${day}(?:,? ${time})?|${time}(?:,? (?:on )?${day})?)`;

/** Matches a new value at the end of an utterance, and what the user adds to it. */
const endsWith = (value: string) =>
  new RegExp(
    `(?<![\\p{L}\\p{N}€$£.,:])(?<value>${value})(?![\\p{L}\\p{N}])(?: (?:now|instead|please|thanks|already|pls|(?:at )?(?:the )?same time))*(?<remark>[,.;] .*)?[\\s.!]*$`,
    'isu',
  );
const values = [amount, Object.values(fieldValues).join('|'), moment].map(endsWith);

const meeting = '(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|call|review)';
const plurals =
  '(?:deals|opportunities|leads|tasks|to-?dos|meetings|appointments|visits|calls|customers|accounts|contacts|ones)';
const fields =
  '(?:amount|value|revenue|budget|price|stage|status|rank|priority|(?:close|closing|due) date|subject|name|time)';
const verbs =
  'put|make|set|change|update|switch|turn|mark|adjust|move|push|shift|slide|reschedule|postpone|delay|bring|bump|raise|increase|lower|reduce|drop|cut|knock|do';
const otherBeginnings = `${verbs}|stick|pop|need|task|lead|deal|what|when|who|whom|which|where|why|how|did|do|does|is|are|was|were|has|have|had|can|could|will|would|should|any|anything|i|we|you|he|she|it|they|there|this|that|no|not|yes|if|show|find|list|open|tell|give|get|create|add|book|schedule|plan|log|remind|reminder|new|an?|another|call|ring|phone|text|email|message|send|note|meeting|visit|lunch|coffee|with|for|at|on|in|only|just|and|or|but`;
/** Words for one record, such as "the heat recovery deal in Bandon", "Kerrigan's lead" or "my 2 o'clock". */
const record =
  `(?![^?]*\\b(?:${plurals}|mobile|phone|number|e-?mail|address)\\b)(?!(?:the|its|my|our) (?:(?:one|first|second|third|last|next)|${fields}(?! list))\\b)` +
  `(?:(?:the|my|our) |(?=(?:(?!(?:${otherBeginnings}|to|as)\\b)[\\p{L}\\d&’'-]+ ){1,4}(?:deal|opportunity|lead|task|visit|meeting)\\b))(?:[^?,;:]|:(?=\\d)|,(?= (?!(?:${otherBeginnings}|the|so)\\b)[^?,]* (?:deal|opportunity)\\b)){2,70}?`;

const directions = '(?:out|up|down|back|forward|on|over)';
const actor = "(?:(?:i|we|they|he|she)(?:['’](?:ve|d|s|ll)| have| has)?(?: just| finally| now)? )";
const pastVerbs =
  'moved|pushed|postponed|delayed|brought|bumped|raised|increased|lowered|reduced|dropped|cut|knocked|put|set';

const begin = '^(?:(?:and|so|ok|well) )*';
/** Matches what precedes the new value in "they knocked the cold room down to 35k". */
const command = new RegExp(
  `${begin}(?:${actor}(?:${pastVerbs}|do)|let['’]?s do|${verbs}) (?<record>${record})(?: ${directions})*(?: (?:to|at|as|for|until|into|by|on))*$`,
  'isu',
);
/** Matches what precedes it in "the cold room deal went up to 80k" or "the quote can wait until Friday". */
const statement = new RegExp(
  `${begin}(?<record>${record})(?<link>(?:['’](?:s|ll)| (?:is|are|was|has|will|would|should|can|needs?|got|gone|went|now|closes|starts|begins|moved|slipped|dropped|jumped|fell|rose)|,|:)` +
    `(?: (?:is|are|has|have|had|been|be|got|gone|went|now|only|just|actually|closes?|closing|moved?|pushed|postponed|changed|slipped|dropped|wait|worth|valued|at|to|on|until|till|for|by|as|an?|of|new|put it|make it|${fields}|${directions}))*)$`,
  'isu',
);

// In "lost the Blast chiller, Bandon deal", the comma belongs to the name.
const ending = '(?<remark>[,.;] (?![^?,]* (?:deal|opportunity)[\\s.!]*$).*)?[\\s.!]*$';
/** Matches changes whose verb contains the new value. */
const outcomes = Object.entries({
  done: `(?:${actor}(?:done|finished|completed|did|sorted)|finished|done with|(?:(?:you|i) can )?(?:tick|cross|check|strike) off|complete|finish) (?<record>${record})`,
  won: `(?:${actor}?won|${actor}(?:landed|got(?=.*\\bdeal\\b))) (?<record>${record})`,
  lost: `${actor}?lost (?<record>${record})`,
  canceled:
    `(?:call off|scrap|drop) (?<record>(?=.*\\b${meeting}\\b)${record})|` +
    // "Cancel the boning hall measurements". Times such as "cancel my 2 o'clock" need the word "meeting".
    `cancel (?<canceled>(?!.*\\b(?:deal|opportunity|lead|account|customer|contact|order|contract)\\b)(?!(?:the|my|our) (?:${timeWords}|\\d))${record})`,
  qualified: `qualify (?<record>${record})`,
  retired: `(?:retire|close|kill) (?<record>(?=.*\\blead\\b)${record})`,
}).map(([value, pattern]) => [value, new RegExp(`${begin}(?:${pattern})${ending}`, 'isu')] as const);

const percentage = '(?:\\d+(?:[.,]\\d+)?|\\p{L}+(?:[ -]\\p{L}+)?) ?(?:%|percent|per cent)';
const difference = `(?:${amountWords}|${percentage}|\\d{1,3}(?:[.,]\\d{3})+|\\d{3,})(?: ?euros?)?`;
const amountName = '(?:the |its )?(?:price|amount|value|budget|revenue|total)';
/** Matches the record whose amount changes, or words for the one that the conversation is about. */
const target = `(?:(?:${amountName} (?:of|for|on) )?(?:it|that|this|them|(?<record>${record}))|${amountName})`;
const polite = '(?: (?:for me|please|thanks|so|then|now|again))*[\\s.!]*$';
const extra = '(?:another |an extra |a further )?';
const stated = `${target}(?:['’](?:s|ve)| is| are| has| have| went| goes| was| will be)?(?: (?:gone|went|come|came|now|just))*`;

/** Matches amounts that change by a difference, by the direction of the change. */
const differences = [
  // "Add five thousand to the tunnel freezer deal"
  ['more', `add (?:on )?${extra}(?<amount>${difference})(?: on| (?:on ?to|to|on) ${target})?`],
  // "Knock 2k off"
  [
    'less',
    `(?:knock|take|shave|cut|drop) (?:off )?${extra}(?<amount>${difference})(?: off| (?:off|from|of) ${target})`,
  ],
  ['less', `(?:knock|take|shave) off ${extra}(?<amount>${difference})`],
  // "Put the cold room up by 5k"
  ['more', `(?:${verbs}) ${target} up(?: by)? ${extra}(?<amount>${difference})`],
  ['less', `(?:${verbs}) ${target} down(?: by)? ${extra}(?<amount>${difference})`],
  ['more', `(?:raise|increase|bump|up) ${target} by ${extra}(?<amount>${difference})`],
  ['less', `(?:lower|reduce|drop|cut|knock) ${target} by ${extra}(?<amount>${difference})`],
  // "The freezer job is down ten percent", "make it 2k more"
  ['more', `${stated} up(?: by)? ${extra}(?<amount>${difference})`],
  ['less', `${stated} down(?: by)? ${extra}(?<amount>${difference})`],
  ['more', `(?:make )?${stated} (?<amount>${difference}) (?:more|extra|higher|dearer|bigger)`],
  ['less', `(?:make )?${stated} (?<amount>${difference}) (?:less|lower|cheaper|smaller)`],
].map(([direction = '', pattern = '']) => [direction, new RegExp(`${begin}${pattern}${polite}`, 'isu')] as const);

/**
 * Returns a plain request for a change by an amount or percentage. The app calculates the new amount. Undefined for other
 * utterances.
 */
function toDifference(text: string): string | undefined {
  for (const [direction, pattern] of differences) {
    const { amount: words, record: named } = pattern.exec(text)?.groups ?? {};
    if (!words) continue;
    const [, number] = /^(.+?) ?(?:%|percent|per cent)/i.exec(words) ?? [];
    const value = number ? `${/\d/.test(number) ? number : readAmount(number.toLowerCase()).number}%` : words;
    if (value !== '0%') return `Change the amount${named ? ` of ${named}` : ''} to ${value} ${direction}`;
  }
  return undefined;
}

const listedValue = [fieldValues.rank, fieldValues.priority, fieldValues.status].join('|');
const value = `(?:${amount}|${moment}|\\d{1,3})`;
const name = "(?!(?:Mon|Tues|Wednes|Thurs|Fri|Satur|Sun)day)\\p{Lu}[\\p{L}’'-]+(?: \\p{Lu}[\\p{L}’'-]+)?";
/** Changes of the record that the conversation is about, and plain requests for them. */
const corrections = [
  // "And put it up to 48 thousand"
  [`(?:${verbs}|get|take) (?:it|that)(?: ${directions})* (?:to|at) (${amount})`, 'Change the amount to $1'],
  // "Drop the price of the tunnel freezer to 220k"
  [
    `(?:${verbs}) (?:the )?(?:price|amount|value|budget|revenue) (?:of|for|on) (${record})(?: ${directions})* to (${amount})`,
    'Change the amount of $1 to $2',
  ],
  // "Stage is site survey", "priority should be high"
  [
    `(?:the |its )?(stage|status|priority|rank|amount|value|budget|price|close date|closing date|due date) (?:is|should be|has to be|must be)(?: now)? ([^?,]{2,40}?)`,
    'Change the $1 to $2',
  ],
  // "Make it nine and a half" after 8,500
  [`make (?:it|that) (\\d+) and a half`, 'Change the amount to $1.5'],
  // "They said 18 actually", "Wednesday, I mean"
  [`(?:they|he|she|it|i) (?:said|meant) (${value})[,.]? (?:actually|sorry|instead|now|not [^?]+)`, 'Make it $1'],
  [`(${value})[,.]? (?:i mean|i meant|sorry|rather)`, 'No, $1'],
  // "Put Eoin instead of Marta", "swap Marta for Eoin"
  [
    `(?:actually |no,? |sorry,? )*(?:(?:put|use|take|have|make it|it['’]s|with) (?:in )?)?(${name}) instead(?: of ${name})?`,
    'No, $1',
  ],
  [
    `(?:actually |no,? |sorry,? )*(?:it['’]s |it is |it should be |that['’]s )(?:with |for )?(${name}),? not (?:with |for )?${name}`,
    'No, $1',
  ],
  [`(?:actually |no,? |sorry,? )*(?:change|swap|switch|replace) ${name} (?:to|for|with|by) (${name})`, 'No, $1'],
  [`(?:make|mark) (it|this|that) an? (${listedValue})(?: one| lead| task| deal)?`, 'Make $1 $2'],
].map(
  ([pattern = '', request = '']) =>
    [new RegExp(`${begin}${pattern}${polite}`, pattern.includes(name) ? 'su' : 'isu'), request] as const,
);

/** Matches "Tralee Cider aren't interested anymore, close the lead". */
const lostInterest =
  /^(?<customer>.+?) (?:are|is|was|were)(?:n['’]?t| not| no longer) interested(?: any ?more| any longer)?[,.;]? (?:so |and |please |can you )*(?:close|retire|drop|kill|bin) (?<record>(?:the|their|that|this) (?:[^?,.;]{2,40} )?lead.*?|it|that)[\s.!]*$/isu;

/** Matches the reason in "Eoin can't make Monday, move our visit to Tuesday". It says whose visit it is. */
const reason = new RegExp(
  `^(?<name>\\p{Lu}[\\p{L}’'-]*?(?: \\p{Lu}[\\p{L}’'-]*?)?)(?:['’]s| (?:can|is|has|will|won|wants|needs|asked)(?!\\p{L}))[^,?]*, (?:so |please |(?:can|could) (?:you|we) )*(?<verb>move|push|reschedule|postpone|change) (?:our|the|my) (?<type>${meeting})(?= (?:to|until|for|back)\\b)`,
  'u',
);

/** Matches remarks that only repeat the change, as in "the drawings are sorted, tick it off". */
const repetition = /^[,.;] (?:so |and |please |(?:can|could) you )*\p{L}+ (?:it|that)(?: off| down| done)?[\s.!]*$/iu;

const isField = (name: keyof typeof fieldValues, value: string) =>
  new RegExp(`^(?:${fieldValues[name]})$`, 'i').test(value);

/** Returns a plain request to change a record to a value. `link` contains the words between them. */
function describeChange(target: string, value: string, link = ''): string {
  const isLead = /\blead\b/i.test(target);
  const change = (field: string, newValue = value) => `Change the ${field} of ${target} to ${newValue}`;
  if (isField('done', value)) return `Mark ${target} as completed`;
  if (isField('canceled', value)) return `Mark ${target} as canceled`;
  if (isField('dead', value)) return change('status', isLead ? 'retired' : 'lost');
  if (isField('status', value)) return change('status');
  if (isField('rank', value)) return change('rank', value.replace(/^cold$/i, 'cool'));
  if (isField('stage', value)) return change('stage', value.replace(/^the | stage$/gi, ''));
  if (isField('priority', value)) return change('priority', value.replace(/ priority$/i, ''));
  const isDeal = /\bclos/i.test(link) || /\b(?:deal|opportunity)\b/i.test(target);
  if (new RegExp(`^${amount}$`, 'iu').test(value)) {
    // Without the type, "the doors in Cork" would be a customer there.
    const deal = isDeal || isLead ? target : target.replace(/ (?=(?:in|at|with) )/i, ' deal ');
    return `Change the amount of ${deal} to ${value}`;
  }
  return isDeal ? change('close date') : `Push ${target} to ${value.replace(/^(?:at|around) /i, '')}`;
}

/**
 * Returns a plain request for a change that the user describes in any word order, such as "the heat recovery deal in Bandon
 * slipped to March", "they knocked the cold room down to 35k" or "tick off the site drawings". Undefined for other utterances.
 */
export function toChange(request: string): string | undefined {
  if (request.trim().endsWith('?')) return undefined;
  const text = request.replace(reason, '$<verb> the $<type> with $<name>');
  const ofDifference = toDifference(text);
  if (ofDifference) return ofDifference;
  // Capitals distinguish names, except at the beginning.
  const sentence = text.replace(
    /^\p{Lu}(?=(?:ctually|o|orry|ut|se|ake|ave|t|ith|hange|wap|witch|eplace)\b)/u,
    (letter) => letter.toLowerCase(),
  );
  for (const [pattern, replacement] of corrections)
    if (pattern.test(sentence)) return sentence.replace(pattern, replacement);
  const { customer = '', record: lead = '' } = lostInterest.exec(text)?.groups ?? {};
  if (lead) {
    const isNamed = /^(?:it|that|they|he|she)$/i.test(customer) || !/^\S+ lead$/i.test(lead);
    return describeChange(isNamed ? lead : `the ${customer} lead`, 'retired');
  }
  const withRemark = (change: string, remark = '') => (repetition.test(remark) ? change : change + remark);
  for (const [value, pattern] of outcomes) {
    const found = pattern.exec(text)?.groups;
    const named = found?.record ?? found?.canceled;
    if (named) return withRemark(describeChange(named, value), found?.remark);
  }
  for (const pattern of values) {
    const match = pattern.exec(text);
    const before = text.slice(0, match?.index).trimEnd();
    const found = match && (command.exec(before) ?? statement.exec(before))?.groups;
    const { value, remark } = match?.groups ?? {};
    if (found?.record && value) return withRemark(describeChange(found.record, value, found.link), remark);
  }
  return undefined;
}
