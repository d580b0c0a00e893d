import type { Words } from './words.ts';

/** Puts a number before or after a word, as in "the 3 biggest" or "top five". */
const ranked = (words: string) =>
  `[top|first|last] [{count}] (${words}) [{count}] [amount|value|revenue|budget|pipeline] [first]`;

/** Words for the order of a list. */
export const orderWords: Words = {
  earliest: [
    '(closes|closing|due) <(first|next|soonest)>',
    '<(next|first)> (task|to(-)do|reminder)',
    '<first> (meeting|appointment|visit|call)',
    "what's <first>",
    '(sort|sorted|order|ordered) [it|them|these|those] by [close|closing|due] date',
    '<(first|next) ({count}|few|couple of)> [{word}] [{word}] {word}',
  ],
  last: [
    '(what|when|who|where) was (my|the|our) <last> (meeting|appointment|visit) [with|in {word}].',
    'Was (my|the|our) <last> (meeting|appointment|visit)',
    '(my|the) <last> (meeting|appointment|visit|call|one) ([on] {exactDay}|that day)',
    '[My|The] <last> (deal|opportunity|lead|report|call report|visit report)',
    '(my|the) <last> (deal|opportunity|lead|report|call report|visit report)',
    '<last ({count}|few|couple of)> [{word}] [{word}] {word}',
    "what's <last>",
  ],
  largest: [
    ranked('biggest|largest|greatest|highest|dearest|number one|most (valuable|expensive)'),
    'worth [the] most',
    '<[the] most> (employees|staff)',
    '(sort|sorted|order|ordered) [it|them|these|those] by (amount|value|size|revenue|budget)',
    'by [open] pipeline',
    'top {count}',
    'top',
  ],
  newest: [ranked('newest|latest|most recent')],
  oldest: [ranked('oldest')],
  smallest: [ranked('smallest|lowest|cheapest'), '<[the] (fewest|least)> (employees|staff)'],
  // Lists can't have these orders. Answers mention them.
  words: [
    '(earliest|hottest|nearest|closest|best|worst)',
    '(most|least) (recent|valuable|important|expensive|promising|urgent|likely)',
  ],
};

/** Words that select records, as in "my open deals", by the entity that the app knows. */
export const filterWords: Readonly<Record<string, Words>> = {
  VK_Followup: {
    nothing: ['(follow up|follow-up) (call|meeting|visit|appointment) (with|to|at)'],
    Followup: ['follow up(s)', 'follow-up(s)'],
  },
  VK_Mine: {
    words: [
      '<my> [{word}] [{word}] [{word}] (opportunities|deals|leads|accounts|customers|clients|contacts)',
      '(only|just|are|is) <mine>',
    ],
  },
  // At the beginning, "open" is rather a verb.
  VK_Open: {
    words: [
      '<(open|current|live)> [{word}] [{word}] (opportunities|deals|leads|tasks|to(-)dos|ones)',
      '<(unfinished|outstanding|pending|incomplete)> [{word}] [{word}] [{word}] (tasks|to(-)dos)',
      '(the|my|our|a|an|any|no|one|two|three|have|has|with|without|is|are|still|not|only|just) <open>',
      "(what's|anything|something|have i|have we|they have) <open>",
      '(opportunities|deals|leads|tasks|to(-)dos) … <open>',
      "(not|haven't|aren't) [yet] (done|finished|complete(d)) [yet]",
      '(opportunities|deals|leads) … <left> [open|in|for|to do].',
    ],
  },
  VK_Completed: {
    words: [
      '<closed> (deals|opportunities)',
      '(deals|opportunities) [that] [i|we|are|were] <closed>',
      '<(completed|finished|done)> [{word}] [{word}] [{word}] (tasks|to(-)dos)',
      '(tasks|to(-)dos) (are|were) [already] <(complete(d)|finished|done)>',
      '(that|which) (are|is|were) [already] <(complete(d)|finished|done)>',
      '(tasks|to(-)dos) [did|have] (i|we) [have] <(complete(d)|finish(ed)|done|do)>',
    ],
  },
};

/** The same for words that can belong to a type of record, as in "my next customer". */
export const statusWords: Readonly<Record<string, Words>> = {
  VK_AppointmentNextCurrent: { next: ['next'], current: ['current'] },
  VK_Overdue: { overdue: ['overdue', 'late'] },
};

/** Words for what searches can't do. Answers mention them. */
export const unsupportedWords: Words = {
  nothing: [
    '<the most> (valuable|expensive)',
    '<the (most|fewest|least)> (employees|staff)',
    'how many … (in total|altogether|overall|in all)',
    'how much did (i|we) get for (it|that)',
    '(in|the) <total> (number|count)',
    '<why> (did|have) (i|we) (lose|lost|win|won|get|got)',
    '<why> (was|is) … (won|lost|retired|rejected)',
    '<how long> (is|was|does|will)',
    '<how long>.',
    '(with no|without) [a|an|any] contact (since|in|for)',
    // Customers can be filtered by it.
    '(who|them|those|these|ones|accounts|customers|clients|companies|prospects) [that|who] (has|have|with) <the most> [{word}] (deals|opportunities|leads|tasks|visits|meetings|appointments|contacts)',
    '(sort|sorted|order|ordered) [it|them|these|those] by [close|closing|due] (amount|value|size|revenue|budget|date)',
  ],
  // Sums and averages
  calculation: [
    '[the] (total|sum|average) [up] [value|revenue|budget|size|amount|worth]',
    '(total|average) (deal|order|lead) <(value|size|amount)>',
    'add up',
    '(how much|what) … <worth (altogether|in total|overall|together)>',
    '(how much|worth|come to|them|those) … <(altogether|in total|overall|together)>',
    '<how much> (did|do|have|has|will|of|with|for|at|in)',
    '<how much> (is|are|will) (closing|close|due to close|going to close)',
    '<how much> … (win|won|lose|lost|sell|sold|pipeline)',
    '<how much> (is|are|were) (they|those|these|[all] (my|our|the) … (deals|opportunities|leads))',
    '<(value|amount|worth)> of all [my|our|the] [{word}] [{word}] (deals|opportunities|leads)',
    '<(value|amount|worth)> of [all] (my|our|the) [{word}] [{word}] (deals|opportunities|leads|pipeline)',
    '(pipeline|deals|opportunities|leads) … <worth>.',
  ],
  words: [
    '(why|how come)',
    '(with|for) (no one|no-one|nobody)',
    'who did (i|we) lose <to>',
    'and <(win|lose)>.',
    '(that|the same) (day|week|month|date|time)',
    'how (did|are|do|have) (i|we) (do|doing|done)',
    'how (far|long|old|big|often)',
    '[the] ((first|second|last) (half|part|week(s)|days)|beginning|start) of <> {exactDay}',
    '<(early|late|earlier|later)> [in] {exactDay}',
    '(sorted|sort|ordered|order|grouped) [it|them|these|those] by {word}',
    '(accounts|customers|clients|companies|prospects|contacts|deals|opportunities|leads|tasks|visits|meetings|appointments) … <(by|per|in each|for each) (stage|status|town|city|county|place|industry|sector|month|week|year|quarter|type|source|customer|account|company|priority|rank|tier)>.',
    '(alphabetical|alphabetically)',
    '(in|during) the (morning|afternoon|evening)',
    '[the] (morning|afternoon|evening) of',
    '(expect|hope|want|plan|likely|going) to (win|lose)',
    '(might|may|could|will|should|can) [i|we] [still] (win|lose)',
    '(about to|soon|shortly|lately|recently|compare(d)|comparison|versus|vs)',
    '(nearby|near me|near here|around here|far)',
    'close by.',
    'the (most|fewest|least)',
    '<(with no|without|have no|has no|having no) [a|an|any] contact(s)>',
    '(win|won|lose|lost) … <(on|over|due to|because of) (price|cost|timing|quality|service|delivery|budget)>.',
    '<(ex|former)>-',
    '(half an|{number}|a|an|{word}) (minutes|minute|hours|hour) ago',
    '<new> (leads|contacts|customers|clients|accounts|companies|prospects).',
    "(accounts|customers|clients|companies|contacts|people|prospects) … <(i|we|i've|we've) [have] [just|already|recently] (visited|met|seen|called|contacted)>.",
  ],
};
