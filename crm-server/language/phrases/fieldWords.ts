/*
 * Maps phrase patterns to what they refer to: fields, parts of records, account tiers and values
 * of lists. Apart from one small helper that builds the tier patterns, it is constant data, so a
 * change of wording is a change of a pattern. Angle brackets set off the words in question from
 * the context that gives them their sense, as in "his <surname>". The lists under "nothing" hold
 * uses where such a word doesn't name a field or part: "on the phone" is listed there, while a
 * plain "phone" belongs to PhoneNumber. Order counts among the dates, so keep StartDate ahead of
 * CloseDate and DueDate when adding keys.
 */
import type { Words } from './words.ts';

/** Words for fields, by the name that the app knows. */
export const fieldWords: Words = {
  nothing: [
    '(on|off) the <phone>',
    'on (his|her|their) <(office|work|landline|direct)> [number|phone]',
    'on (his|her|their) (office|work|direct) <(number|phone)>',
    '(my|order) <number>',
    '<number> {count}',
    '<number> of (employees|staff)',
    '<number> of … (accounts|customers|clients|companies|contacts|people|deals|opportunities|leads|tasks|appointments|meetings|visits|reports)',
    '(from|via|through) [the|our] <website>',
    '(by|any) <chance>',
    '(in|from|around|near) {word} <city>',
    '<credit limit> one',
    '<worth> (visiting|seeing|calling|a visit|a call)',
    '<(amount|revenue|budget|value|worth)> [of] (more|less|over|under|above|below|at|up|between|exactly|around|about|greater|higher|bigger|{anyNumber})',
    '{exactAmount} <(amount|revenue|budget|value|worth)>',
    '(task|to-do|reminder) for <({field}|credit limit)>',
  ],
  Reason: [
    '<why (did|have) (i|we) (lose|lost|win|won|get|got)> ({shownRecord}|the|our)',
    '<why> (was|is) … (won|lost|retired|rejected)',
    '(the|what) <reason>',
  ],
  EndDate: [
    '<how long>.',
    'end (date|time)',
    '<how long> (is|was|does|will) ({shownRecord}|(the|my|our) … (meeting|visit|call|appointment|lunch|demo))',
    '(when|what time) (does|will) {shownRecord} (finish|end)',
    "(when|what time|when's) [is] {shownRecord} (over|done|finished)",
  ],
  // Comes before the other dates. Their words are still in "when is it due" then, which doesn't end with "is it".
  StartDate: [
    'start [date|time]',
    '<(what|which) (day|date)>.',
    '<(what|which) (day|date)> (is|was) (it|that)',
    '<what time> [(is|was|does)] ({shownRecord}|the {word} meeting)',
    '<what time> (are we|am i) meeting.',
    '<what time>.',
    "<(when's|when was)> [{shownRecord}] [now].",
    '<when> [(it|that) is].',
  ],
  CloseDate: [
    '[the] expected (close|closing) [date].',
    '(close|closing) date',
    "(when is|when's) {shownRecord} <(closing|(due|supposed|meant|expected|going|likely) to close)>",
    'when (does|will|do|did) … <close>.',
  ],
  DueDate: ['due date', "(when is|when was|when's) … <due>"],
  Created: ['creation date', 'when was … <created>'],
  LastMeeting: [
    "[When|What|When's|What's] [is|was] [my|our|the|their] <last (visit|meeting)> (with|to|at)",
    "[When|What|When's|What's] [is] [my|our|the|their] <last (visit|meeting)>.",
    'when (did|was) (i|we) <last ((see|saw|meet|met|visit|visited)|[out] there|at|with|in)>',
  ],
  LastContact: [
    'last contact',
    'when (did|was) (i|we) <last (call(ed)|rang|contact(ed)|(talk(ed)|chatted|speak|spoke) [to|with]|hear from)>',
  ],
  MobileNumber: ['(mob|mobile|cell) [number|phone|no]'],
  PhoneNumber: [
    '(office|work|landline|direct|phone|telephone) [phone|telephone] number',
    '(office|work) phone',
    'phone',
    'telephone',
    'landline',
    'number',
  ],
  EmailAddress: ['e(-)mail address', '{whose} <e(-)mail>'],
  JobTitle: ['job title', '{whose} <(title|job)>', 'what (do|does) (she|he|they) <do>'],
  WinProbability: [
    '<[win] (probability|chance)> [of|is] (over|above|under|below|more|less|at|between|{exactAmount})',
    '{exactAmount} [%] [percent|per cent] <[win] (probability|chance)>',
    'win probability',
    '(the|its|{owners}) <probability>',
    'chance(s) [of (winning|getting|landing|closing)|(i|we|it) will (win|get|close)]',
    'how likely',
  ],
  Amount: [
    '(amount|revenue|budget|value|worth)',
    '<price> (of|for)',
    '<how much> (is|are|was|were) {shownRecord}',
    '<how much> did (i|we) get for (it|that)',
    '<how much>.',
  ],
  Description: [
    'description',
    "(what's|what was) ({shownRecord}|the [{word}] (meeting|visit|call|appointment)) <about>.",
  ],
  Stage: ['stage'],
  Status: [
    'status',
    'is (it|this|that) [still|already] <(done|finished|complete|won|lost|open|closed|qualified)>',
    'did (we|i) <(win|get|lose|land)> (it|that|this).',
  ],
  Priority: ['priority'],
  Rank: ['rank', 'rating', 'Is (it|this|that) [still] [a|an] <(hot|warm|cool|cold)> [one|lead].'],
  Source: ['source'],
  Website: ['website', 'web site', 'homepage'],
  Owner: [
    'owner',
    'who <(owns|looks after|manages|handles)>',
    "who's <(running|organizing|organising|hosting|responsible for|in charge of|looking after)>",
  ],
  NextStep: ['next step(s)'],
  Employees: [
    'how many (employees|staff)',
    '<how many people (work|are working)> (in|at|for|there)',
    '<[number of] (employees|staff)> (of|at|in)',
    '<[number of] (employees|staff)>.',
    '<(employees|staff)> to {anyNumber}',
    '{exactAmount} [or more|or less] <(employees|staff|people)>',
  ],
  CreditLimit: ['credit limit'],
  Tier: ['tier'],
  Health: ['[account] health [score]'],
  Name: ['change the <name> of'],
  FirstName: ['(Change|Set|Correct|Update) … <first name>'],
  LastName: [
    '(Change|Set|Correct|Update) … <(last name|surname|second name)>',
    '(his|her|their|{owners}) <(last name|surname|second name)>',
  ],
  Subject: ['subject'],
  Location: [
    'location',
    'place',
    '<where> (am i|are we) (meeting|going) [him|her|them] [{exactDay}].',
    "<(where's|where was|where are)> ({shownRecord}|(he|she) (based|located))",
    '<where> [(it|that) is].',
  ],
  Contact: [
    '(main|primary) contact',
    'with whom',
    'decision maker',
    "<(who decides|who's (coming|attending|deciding|going)|who was there|who will be there)> [to (it|that)].",
    "<(who's|who was)> [({shownRecord}|the (lead|deal|opportunity|meeting|appointment|visit|task))] (with|for)",
    '<who> (with|for)',
    '<who> (am i|will i be) (meeting|seeing|visiting) [there|then].',
  ],
  Account: ['<where> (do|does) … work', '<who> (do|does) … work for'],
  City: ['town', 'city'],
  County: ['county'],
  // Companies have an industry, and people a job.
  Occupation: ['What (do|does) … <(do|make|produce)>.'],
  Industry: ['industry', '(what|which) (kind|type|sort|line) of (business|company|industry)', '<what business> are'],
  Type: ['type', '<what kind> of'],
};

/** Words for parts of records, such as their notes. */
export const childWords: Words = {
  nothing: ['and <note>'],
  Note: ['note(s)'],
  Attachment: ['attachment(s)', 'file(s)', 'document(s)', 'picture(s)', 'photo(s)', 'pdf(s)'],
  Address: ['address', 'addresses', 'directions', 'post(-)code', 'post code', 'eircode'],
  ActivityObjectives: ['objective(s)', 'goal(s)'],
  ActivityAssignee: ['colleague(s)'],
};

/**
 * Builds the three patterns of one tier by putting its letter into fixed contexts. The letter
 * never stands alone, because "a" is also an article. With ofTier('a', 'an'), "a customers" fits
 * the first pattern through its plural noun, "an a customer" fits the second, and "rated a" fits
 * the third. A plain "a customer" fits none of them: its noun is singular, and no article or tier
 * word comes before the letter. The default article suits "b" and "c"; a letter that is spoken
 * with a vowel first needs "an" passed in, or its singular pattern would expect the wrong article.
 */
const ofTier = (letter: string, article = 'a') => [
  `<${letter}> (accounts|customers|clients|companies|prospects|ones)`,
  `${article} <${letter}> (account|customer|client|company|prospect)`,
  `(tier|graded|rated) <${letter}>`,
];
/** The tiers of accounts, such as "A customers". */
export const tierWords: Words = { A: ofTier('a', 'an'), B: ofTier('b'), C: ofTier('c') };

/** Words that mean a value of the company's lists. */
export const valueWords: Words = {
  won: ['(win|sell|sold)'],
  lost: ['lose'],
  high: ['urgent'],
  cool: ['<cold> (qualified|unqualified)'],
  'trade show': ['[trade] fair'],
  'not started': ["haven't started"],
};
