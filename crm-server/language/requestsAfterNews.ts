import { dayWords } from './spokenTimes.ts';

const name =
  "(?!(?:i|we|he|she|they|it|who|what|when|where|which|how|nobody|somebody|someone|anyone|the|my|our|move|push|postpone|reschedule|cancel|bring|change|put|book|create|add|show|find|(?:mon|tues|wednes|thurs|fri|satur|sun|to|yester)day|tomorrow)(?!\\p{L}))\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*){0,2}?";
const pause = '(?:[\\s,.;:–-]+(?:(?:so|and|please|can you|could you)(?= ))?)+';
const record =
  '(?:(?:the|my|our|it|his|her|their|that)(?!\\p{L})|(?:to|yester|tomor|mon|tues|wednes|thurs|fri|satur|sun)(?:day|row)(?!\\p{L}))';
/** Matches words in which a verb is no request, as in "he wants to move it" or "how do I create a task". */
export const notRequest =
  "(?<!(?<!\\p{L})(?:to|i|we|(?<!(?:can|could|will|would) )you|he|she|they|who|can|can['’]?t|could|will|won['’]?t|would|should|might|may|must|not|do|don['’]?t|did|didn['’]?t|never) )";
const newRecord =
  '(?:an?|another) (?!(?:\\p{L}+ )?(?:note|report|comment)(?!\\p{L}))|(?:him|her|them) (?:in|for|on|at)(?!\\p{L})';
/** The beginning of a request that can follow news. Words such as "log it" belong to the news. */
const request = `${notRequest}(?:${[
  'remind me',
  `(?:move|push|postpone|reschedule|cancel|call off|bring|change) ${record}`,
  `(?:create|add|make|set up|put in|book|schedule|arrange|plan) (?:me )?(?:${newRecord})`,
  '(?:call|ring|phone|text|message|e-?mail|tell) (?:him|her|them)(?!\\p{L})',
].join('|')})`;

/** Matches "Eoin rang" and "just spoke to Eoin". */
const contact = new RegExp(
  `^(?:(?<caller>${name}) (?:(?:has|just) )*(?:rang|phoned|called|texted|e-?mailed|messaged|was on)(?: me| us)?|(?:(?:i|we)(?:['’]ve| was| were)? )?(?:just )?(?:got )?(?:off the phone (?:to|with)|(?:spoke|spoken|talked|talking|speaking) (?:to|with)|rang|phoned|called) (?<listener>${name}))(?: (?:back|again|earlier|there|just now|today|this morning|yesterday))*${pause}(?<rest>(?:(?:he|she|they|his|her|their|the|our|my|to|asked|looking|wanting|hoping|no|nobody|wants?|needs?)(?!\\p{L})|${request}).+)$`,
  'iu',
);
/** Matches "Eoin has a question, call him". */
const reasonToContact = new RegExp(
  `^(?<person>${name})(?:['’]s| is| was| has| had| wants| needs| asked| said| would like) [^?]*?${pause}(?<rest>(?=${request})(?:call|ring|phone|text|message|e-?mail|tell) (?:him|her|them)(?!\\p{L}).*)$`,
  'iu',
);
const isRequest = new RegExp(`^${request}`, 'iu');
const laterRequest = new RegExp(
  `${pause}${request}|^(?:wants|asked|would like|needs) to (?:move|push|postpone|reschedule|cancel|change)(?!\\p{L})`,
  'iu',
);
const logs = /(?<!\p{L})(?:log|note|record) (?:it|that|this|an?)(?!\p{L})/iu;

/** Doesn't match "book a visit and remind me", which contains two requests and no news. */
const requestAfterNews = new RegExp(
  `(?<=^(?!(?:what|when|where|who|why|how|which|did|does|do|has|have|is|are|let|should|will|any|show|find|create|add|new|log|book|schedule|arrange|plan|put|set|make|remind|call|ring|phone|text|message|e-?mail|tell|ask|send|move|push|change|cancel|mark|update|delete|an?|(?:\\p{L}+ )?(?:meeting|visit|appointment|task|lunch|coffee)) )[^?]*\\S${pause})${request}`,
  'iu',
);

/** Returns where the request begins in "Eoin wants a quote, remind me on Friday". Undefined without news before it. */
export const findRequestAfterNews = (text: string): number | undefined =>
  logs.test(text) ? undefined : requestAfterNews.exec(text)?.index;

/** Writes the pause that speech recognition leaves out, as in "I'm in Tralee on Friday remind me to bring the drill". */
export function withPauseAfterNews(text: string): string {
  const start = findRequestAfterNews(text) ?? 0;
  const news = text.slice(0, start).replace(/(?:\s+(?:so|and|please|can you|could you))*\s*$/iu, '');
  return !news || /[,.;:–-]$/.test(news) ? text : `${news}, ${text.slice(start)}`;
}

/** Names the person in "remind me to call him", "cancel his visit" and "cancel the visit". */
const withPerson = (text: string, person: string): string =>
  text
    .replace(
      /(?<!\p{L})(?:his|their|her(?= (?:visit|meeting|appointment|call|demo|number|e-?mail|mobile)(?!\p{L})))(?= \p{L})/iu,
      `${person}'s`,
    )
    .replace(
      /(?<= the (?:visit|meeting|appointment|call|demo))(?=[\s.!]*$| (?:to|on|at|until|till)(?!\p{L}))/iu,
      ` with ${person}`,
    )
    .replace(/(?<!\p{L})(?:him|her|them)(?!\p{L})/iu, person);

/**
 * Removes "Eoin rang" before a request, and names Eoin in it. Without a request, the call itself is the news that users
 * want to log.
 */
export function withoutContact(text: string): string {
  const reason = reasonToContact.exec(text)?.groups;
  if (reason?.person && reason.rest) return withPerson(reason.rest, reason.person);
  const { caller, listener, rest: words = '' } = contact.exec(text)?.groups ?? {};
  // "Eoin rang looking to move the visit"
  const rest = words.replace(
    /^(?:(?:asked|looking|wanting|hoping) )?to (?=(?:move|push|postpone|reschedule|cancel|change)(?!\p{L}))/iu,
    'he wants to ',
  );
  const person = caller ?? listener;
  if (!person || logs.test(text)) return text;
  if (isRequest.test(rest)) return withPerson(rest, person);
  const news = rest.replace(/^(?:he|she|they)(?: (?=\p{L})|(?=['’]))/iu, '');
  if (!laterRequest.test(news)) return text;
  if (news !== rest) return `${person}${/^['’]/.test(news) ? '' : ' '}${news}`;
  return /^(?:his|her|their) /iu.test(rest) ? `${person}'s${rest.slice(rest.indexOf(' '))}` : text;
}

const anyDay = new RegExp(`(?<!\\p{L})(?:${dayWords})(?!\\p{L})`, 'iu');
const action = `${request}|(?:call|ring|phone|text|message|e-?mail|visit|meet|see|book|ask|send|check|chase)(?!\\p{L})|(?:am|are|can|do) (?:i|we)(?!\\p{L})`;
const dayBeforeThen = new RegExp(
  `^(?<news>.*(?<!\\p{L})(?<day>${dayWords})(?!\\p{L})(?:(?! then(?!\\p{L})).)*?[\\s,.;:–-])(?<action>(?:${action})(?:.*?))(?<!,) then(?=[\\s.!?]*$|(?<=remind me then) )(?<rest>.*)$`,
  'iu',
);

/** Writes the day that "then" refers to, as in "Una is back on the 14th, remind me to call her then". */
export function withNamedDay(text: string): string {
  // The pattern is slow.
  const found = / then(?!\p{L})/iu.test(text) ? dayBeforeThen.exec(text) : undefined;
  const { news, day = '', action: words = '', rest } = found?.groups ?? {};
  if (!news || anyDay.test(words)) return text;
  const moment = /^(?:the |\d|\p{L}+day)/iu.test(day) && !/^to/i.test(day) ? `on ${day}` : day;
  // At the end, the day would belong to the task's text.
  const reminder = words.replace(/(?<=^remind me)(?= to )/iu, ` ${moment}`);
  return `${news}${reminder === words ? `${words} ${moment}` : reminder}${rest}`;
}
