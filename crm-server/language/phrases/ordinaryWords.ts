import type { Words } from './words.ts';

/** Words without a meaning of their own. They are never a part of a name, and can be dropped anywhere. */
export const smallWords: readonly string[] = [
  // Phrases come before their single words.
  '(hang on|hold on|first thing|what time|thanks a lot|thank you|off to|good (morning|afternoon|evening|day))',
  '(follow up|follow-up) (call|meeting|visit|appointment)',
  'how many … <(in total|altogether|overall|in all)>',
  '(any|what|which|the) <other>',
  '<(time|update|check)> (of|on|about|if|whether|for|what|when|that|my|the|our|his|her|is|are)',
  'the <time> to',
  '<(daily|weekly|monthly)> (task(s)|to(-)do(s)|reminder(s))',
  '(going|likely|supposed|expected|expect|hope|hoping) to',
  '<Plan> (a|an)',
  // "I'm heading to Cork, which accounts are there"
  "(i'm|we're) <(heading|going|driving|seeing|meeting|visiting|doing|running|waiting|calling|talking)>",
  '(am i|are we) <(seeing|meeting|visiting)>',
  // As an answer or correction: "no, Friday"
  '<No> (not|i|wait|sorry|actually|the|make|it|that|just|only|hang|hold|on|to)',
  '<No> [on|at] ({exactDay}|{exactTime})',
  '<No>: ',
  'No.',
  '(ah|oh|hmm|but) <no>',

  '(a|an|the|all|any|some|each|every|this|that|these|those|one|ones|only|just)',
  '(i|you|we|they|he|she|it|me|us|him|her|them|my|our|his|their|its|im|ive|thats|theres)',
  '(is|are|am|was|were|be|been|do|does|did|have|has|will|would|can|could|should|must|may|let|lets|got|gotta)',
  // "What's", "I'm"
  '(s|m|re|ve|ll|d)',
  '(who|whom|whose|whoever|what|which|when|where|how|whether|if|as|so|and|or|but|much|many)',
  '(to|in|on|at|with|from|about|for|of|between|near|around|up)',
  '(here|there|now|then|next|current|too|also|maybe|exactly|possible|possibly|quick|quickly|very)',
  '(area|region|county|city|located|situated|based|sector|crowd)',
  '(show|find|get|give|gimme|see|put|list|open|tell|display|search|look|take|listen|read|count|need|want|like|love)',
  '(think|know|wonder|mind|mean|meant|looking|wondering|showing|saying|happening|exist(s))',
  '(named|called|entitled|titled|smart|info|information|details|page|profile|news|idea|number)',
  '(anything|anywhere|somewhere|anyone|anybody|something|someone|somebody|everything)',
  '(please|kindly|curious|thank(s)|hello|hi|hey|howya|morning|bye|goodbye|sorry|actually)',
  '(yes|yeah|yet|ok|okay|right|well|ah|oh|hmm|great|fine|wait)',
  '(mr|mister|mrs|missus|ms|miss|dr|fella|fellow|lad(s)|lass|bloke|chap|girl)',
];

export const negations: readonly string[] = [
  '(no|not|never|without|except|excluding|cannot)',
  "(don't|doesn't|didn't|isn't|aren't|wasn't|weren't|hasn't|haven't|can't|won't|couldn't|wouldn't|shouldn't)",
];

/** Words that take something back, as in "no deal with them after all". */
export const reversals: readonly string[] = ['after all', 'any more', 'anymore', 'no longer', 'instead'];

const contactWords = [
  '(call(ed)|phone|ring|talk(ed)|speak|spoke(n)|contact(ed)|contacting|chatted|chatting|in touch)',
  '(met|saw|seen|visit(ed))',
  'last (contacted|visited|seen|met|called)',
];
const datedWords = ['(created|added|entered|came|new|close(s)|closing)'];
const amountWords = ['(amount|revenue|budget|value|worth|more|over|euro(s)|percent|per cent|probability)'];

/**
 * Words that aren't names either, but can change the meaning of a question, such as "back", "late" or "ring". If the
 * answer doesn't depend on them, it has to mention them.
 */
export const meaningfulWords: readonly string[] = [
  ...negations,
  ...reversals,
  ...contactWords,
  ...datedWords,
  ...amountWords,
  '(jot|write|create|add|make|log|set|book(ed)|schedule|arrange|remind|text|e(-)mail|mail|send|sms|message(s)|dial|bell|shout)',
  '(edit|change|update|move|reschedule|postpone|push|shift|bring|pull|delay|mark|complete|finish|rename|attach|delete|remove|undo|revert)',
  '(moved|slipped|pushed|postponed|rescheduled|made|scheduled|planned|leaving|left|starting|taking|coming|come|go|going|work|reached)',
  '(diary|calendar|agenda|date|day|car|way|thing|stuff|busy)',
  '(back|forward|off|out|outside [of]|down|through|within|nearby|besides|apart from|per|re|regarding)',
  '(earlier|later|late|longer|shorter|sharp|still|already|again|another|else|ever|so far|rather|related|remaining|overdue|due)',
  '(compare(d)|comparison|versus|vs|total|sum|altogether|overall|average)',
  "<nobody> (is|has|'s)",
];

/** Words of a question that the found parts of it answer. The key is the type of record, or the kind of value. */
export const answeredWords: Words = {
  appointments: [
    ...contactWords,
    '(busy|back|day|diary|calendar|agenda|schedule(d)|planned|upcoming|book(ed)|set|arrange|made|make)',
    '(coming|come|go|going|taking|starting|finish|work|left|remaining)',
  ],
  tasks: ['(complete|finish|due|work|day|remind|left|remaining)'],
  callReports: [...contactWords, '(made|make|log|entered|write)'],
  contacts: [...contactWords, 'work'],
  accounts: contactWords,
  opportunities: ['(closing|due|worth|amount|revenue|value|left|remaining)'],
  pipeline: ['closing'],
  leads: ['(came|come|left|remaining)'],
  // The app itself excludes what follows "not", or mentions it.
  anyRecord: negations,
  anyRecordOrDate: ['(still|already|else|ever|so far|thing|stuff|within|over)'],
  // "The ones I haven't seen since October" have an earlier last contact.
  date: ['(left|remaining)', `<(${negations.join('|')})> (${contactWords.join('|')})`, ...datedWords, ...contactWords],
  number: amountWords,
  field: [...contactWords, '(go|going|coming|work)'],
};
