const roles =
  '(?:\\p{L}+ ){0,2}(?:manager|buyer|director|engineer|owner|supervisor|chef|accountant|foreman)|head of \\p{L}+';
const stages = 'proposal|negotiation|qualification|site survey';
const unfinished = 'to do|to finish|outstanding|pending|left to do|to be done';
const have = "(?:['’]?s| is| (?:do|have) (?:i|we)(?: (?:still )?(?:have|got))?)?(?: still)?";

/** Questions that don't name a type, or name it in an unusual place, and how to begin them instead. */
const rewrites: readonly (readonly [RegExp, string])[] = [
  // "What's outstanding for Tralee Cider", "anything to do for Tralee Cider"
  [new RegExp(`^(?:what|anything|something)${have} (?:${unfinished}) (?:for|with|at|about) `, 'iu'), 'open tasks for '],
  // "What's he got open with us"
  [
    /^what(?:['’]?s| has| have| do| does) (?:he|she|they) (?:have |got )?open(?: with us| now| at the moment)?(?=[\s.?!]*$)/iu,
    'open deals with them',
  ],
  // "Anything I need to do for her"
  [
    /^(?:(?:is|have|do) (?:there|i|we)(?: have| got)? )?(?:what|anything|something)(?: else)?(?: that)?(?: do| should| must| have)? (?:i|we)(?:['’]ve| have| still| need| got| should| must)* (?:to )?do (?=(?:for|with|about) )/iu,
    'open tasks ',
  ],
  // "What did I talk to Aoife about last time", "what was agreed at the last meeting with Aoife"
  [
    /^what (?:did (?:i|we) (?:last )?(?:talk|speak|chat|discuss|agree|say)(?: about)?|was (?:last )?(?:said|discussed|agreed|decided)(?: (?:at|in|on|during) (?:the|our|my) (?:last )?(?:meeting|visit|call|appointment))?) (?:to|with) ([^?,]{2,60}?)(?: about)?(?: (?:the )?last time| last)?[\s.?!]*$/iu,
    'visit reports with $1',
  ],
  [
    /^what (?:did (?:i|we) (?:last )?(?:talk about|discuss|agree)|was (?:said|discussed|agreed))(?: (?:with|to) (?:them|him|her))?(?: (?:the )?last time| last)?[\s.?!]*$/iu,
    'visit reports with them',
  ],
  // "What have I got on after lunch", "what's my afternoon like"
  [/^((?:what|anything|am i|do i)\b[^,?]*?) after lunch(?: today)?(?=[\s.?!]*$)/iu, '$1 this afternoon'],
  [
    /^(?:what|how)(?:['’]?s| is| does) (?:my|the) (morning|afternoon|evening)(?: look(?:ing)?)?(?: like)?(?=[\s.?!]*$)/iu,
    "what's on this $1",
  ],
  [
    /^(?:(?:and|so|ok)[\s,]+)*(?:what|how much) (?:are|do) (?:they|those|these)(?: all)? (?:worth|come to|add up to)(?: all)? (?:together|altogether|in total)[\s.?!]*$/iu,
    "what's the total",
  ],
  // "What needs doing today"
  [/^what(?:['’]?s| is| else)? needs? (?:doing|to be done|to get done|finishing)(?= \p{L})/iu, 'tasks due'],
  // "What else have I for Aoife Brennan" also asks for tasks, and "what's coming up with her" for appointments.
  [/^what else (?:have (?:i|we)|do (?:i|we) have|is there)(?: got)?(?: to do)? for /iu, 'tasks for '],
  [/^what(?:['’]?s| is|s) coming up\b/iu, 'appointments'],
  [/^(?:and )?when(?:['’]?s| is) the next (?:time|one)\b/iu, 'next appointment with them'],
  [/^(?:what|which tasks?) (?:am i|are we) (?:late|behind) (?:with|on)\b/iu, 'overdue tasks'],
  // "What have we open with Tralee Cider"
  [new RegExp(`^what${have} open (?=(?:with|for|at) )`, 'iu'), 'open deals '],
  [new RegExp(`^what(?:['’]?s| is) (?:in|at) (?=(?:${stages})\\b)`, 'iu'), 'deals in '],
  // "I'm in Tralee, who can I visit"
  [
    /^(?:i['’]?m|i am|we['’]?re|we are) (?:.{0,20} )?(?:in|near|around|to) ([\p{L}\s]+?)(?: \w+day| today| tomorrow)?[,.]? (?:who|what|which \p{L}+) (?:can|could|should|will) (?:i|we) (?:visit|see|call (?:in )?(?:to|on|into)|drop in (?:to|on))\b/iu,
    'accounts in $1',
  ],
  [/^who(?:['’]?s| is| are) at (?=\S)/iu, 'who works at '],
  // "Is there a buyer at Tralee Cider"
  [
    new RegExp(
      `^(?:is there |(?:do|have) (?:i|we) (?:have |know |got )?|any )?(?:an? |the )?(${roles}) (?:at|in|for|with|of) (?=\\S)`,
      'iu',
    ),
    "who's the $1 at ",
  ],
];

/** Begins questions such as "what's outstanding for Tralee Cider" with a type. Returns all others unchanged. */
export function toPlainQuestion(written: string): string {
  const text = written.trimStart();
  const [pattern, replacement] = rewrites.find(([each]) => each.test(text)) ?? [];
  return pattern && replacement ? text.replace(pattern, replacement) : written;
}
