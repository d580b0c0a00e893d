import { changes } from './phrases/changes.ts';
import { corrections } from './phrases/corrections.ts';
import { createReader } from './phrases/phrases.ts';
import { Sentence } from './phrases/sentence.ts';
import { notRequest } from './requestsAfterNews.ts';
import { withHundredThousands, withPercentages } from './spokenAmounts.ts';

const readPhrase = createReader(corrections, changes);

const type = 'deal|opportunity|lead|task|to-?do|meeting|appointment|visit|call';
const thatRecord = new RegExp(`(?<!\\p{L})(?:that|this) (?=(?:${type})(?!\\p{L}))`, 'iu');
/** Matches "from" in "move the visit from Tuesday to Wednesday", which is no period. */
const oldDay =
  /(?<=^(?:move|push|shift|swap|change|switch|bring|reschedule|postpone) .*) from (?=(?:next )?\p{L}+day to )/iu;

/** Rewords names that contain "to", because the app reads the new value after the first "to". */
const withoutTo = (request: string): string =>
  request
    .replace(
      /(?<=\b(?:visit|trip|call)) to (?!(?:quarter|five|ten|twenty)(?:[ -]five)? to )(?=.*(?<!\b(?:quarter|five|ten|twenty|minutes)) (?:to|as) )/i,
      ' with ',
    )
    .replace(/\bthe (task|to-?do|reminder) to (.+)(?= (?:to|as) )/i, 'the $2 $1');

const ownArticle =
  "(?!(?:the|my|our|an?|it|that|this|his|her|their|all|any|no|new|which|what|when|if|is|has|did|does|how|\\p{L}+['’]s)(?!\\p{L}))";
/**
 * Matches the places of articles that people leave out, as in "put Kinsale compressor deal to proposal" and "Kinsale
 * compressor deal is lost".
 */
const missingArticle = new RegExp(
  `(?<=^(?:put|set|make|move|push|change|mark|bring|raise|lower|drop) )${ownArticle}(?=[^?]*\\p{L} (?:${type}) (?:to|as|at|up|down|back) )|` +
    `^${ownArticle}(?=(?:[\\p{L}’'-]+ ){1,4}(?:deal|opportunity|lead|task|meeting|appointment|visit) (?:is|was|has|went|slipped|moved|closes|fell) )` +
    // "Take 5% off Tralee Distillery service plan"
    `|(?<=^(?:take|knock|get) (?:\\S+ ){1,3}off )${ownArticle}` +
    // "Meeting tomorrow is moved to eleven"
    `|^(?=(?!call off)(?:meeting|appointment|visit|call|lunch|review) (?:with [^,]+? )?(?:(?:on |next |this )*(?:today|tomorrow|\\p{L}{3,6}day) )?(?:cancell?ed|off|(?:is|was|has been|got) (?:moved|pushed|postponed|changed|cancell?ed|off|at|now))(?!\\p{L}))`,
  'iu',
);

/** Matches the end of "we lost the freezer retrofit on price" before the reason. */
const beforeReason =
  /(?<=\b(?:lost|lose|losing|won)\b.*) (?=(?:on|over|because of|due to) (?:the )?(?:price|cost|budget|delivery|timing|money|service|trust)(?: time)?[\s.!]*$)/iu;

/** Matches "put the freezer retrofit at 18,500" before the amount. */
const priceAtEnd =
  /^(?:put|set|leave|price) ((?:the|my|our) .+) at (?=[€$£]?(?:\d{4,}|\d{1,3}(?:[.,]\d{3})+)[\s.!]*$)/iu;

function readOne(text: string): string | undefined {
  const usual = text.replace(thatRecord, 'the ').replace(oldDay, ' on ').replace(missingArticle, 'the ');
  const request = readPhrase(new Sentence(usual));
  // "Eighty percent" as a new value needs digits.
  return request && withoutTo(request).replace(/ to .*/s, withPercentages);
}

/** Matches another request after a change, as in "mark the quote as done and remind me to call Ronan". */
const nextRequest =
  /(?:,| and| then)+ (?:remind me|show me|tell me|(?:text|message|e-?mail|ring|call|tell|let) (?!it\b|me\b)\p{L}+|(?:add|create|make|put in|book|schedule|set up) (?:an?|another|one))\b/iu;

/** Matches the space before a reason without punctuation, as in "cancel the site walk aoife is sick". */
const reason = new RegExp(
  ` (?=(?:(?:because|since|as|cause) )?(?!(?:that|which|who|to|is|are|was|has|the|my|our|now|and|it|${type})(?!\\p{L}))\\p{L}[\\p{L}’'-]*?(?:['’](?:s|re|ve|d|ll)| (?:is|are|was|were|has|have|had|can['’]?t|cannot|won['’]?t|wants?|asked|went|said|needs?|didn['’]?t|got|bought|chose|picked|took)) \\p{L}|(?:he|she|they|\\p{L}+) (?:(?:just|has|have) )*(?:rang|called|phoned|texted|canceled|cancelled)(?!\\p{L}))`,
  'giu',
);

/** Matches the words between a reason and the change after it. */
const beforeChange = new RegExp(
  `(?<=^(?!(?:let|did|does|has)(?!\\p{L}))[^?]{6,90})(?:[,.;:–-]?\\s+(?:(?:so|and|then|please|can you|could you) )*)(?=${notRequest}(?:move|push|postpone|reschedule|cancel|call off|bring|change|mark) (?:the|my|our|his|her|their|it|that|everything|\\p{L}+day['’]?s)(?!\\p{L}))`,
  'giu',
);

/**
 * Returns the plain request for a change, and what the user adds to it: a reason, or a second request. Phrases can't
 * describe these, because they can follow any change.
 */
export function readChange(spoken: string): string | undefined {
  const text = withHundredThousands(spoken)
    // "The service plan is in proposal now"
    .replace(/(?<= (?:is|are|has) [^?]+) (?:now|already)(?=[\s.!]*$)/i, '')
    // "The visit has to be at one instead of twelve"
    .replace(
      /(?<=\b(?:to|at|for) \S+(?: \S+)?) (?:instead of|rather than) (?:at )?(?:\d[\d:.]*(?:[ap]m)?|(?:half |quarter (?:past|to) )?(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|noon))[\s.!]*$/iu,
      '',
    )
    .replace(/^put off (?=(?:the|my|our) )/i, 'push ')
    .replace(beforeReason, ', ')
    .replace(priceAtEnd, 'change the amount of $1 to ');
  const { index: next = 0 } = nextRequest.exec(text) ?? {};
  const change = next > 8 && readOne(text.slice(0, next));
  if (change) return change + text.slice(next);
  for (const { index } of /[,.;:]/.test(text) ? [] : text.matchAll(reason)) {
    const reasoned = readOne(text.slice(0, index).replace(/ (?:and|but|so)$/i, ''));
    if (reasoned) return `${reasoned}, ${text.slice(index + 1)}`;
  }
  const whole = readOne(text);
  if (whole) return whole;
  // "Cancel tomorrow's visit, he's sick"
  const pause = text.search(/[,.;] /);
  const first = pause > 0 && readOne(text.slice(0, pause));
  if (first) return first + text.slice(pause);
  // "Eoin is sick so move the reference visit to Friday"
  for (const { index, 0: pause } of text.matchAll(beforeChange)) {
    const request = text.slice(index + pause.length);
    const later = readChange(request) ?? (/^\p{L}+ (?:it|that|everything)(?!\p{L})/iu.test(request) && request);
    if (later) return `${later}, ${text.slice(0, index)}`;
  }
  // "Eoin is sick so the reference visit is off"
  const [, excuse, consequence = ''] = /^([^?]{6,60}?),? so (?=(?:the|my|our) )([^?]+)$/iu.exec(text) ?? [];
  const resulting = excuse && readOne(consequence);
  return resulting ? `${resulting}, ${excuse}` : undefined;
}
