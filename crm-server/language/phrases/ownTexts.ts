const task = '(task(s)|to(-)do(s)|remind|reminder|remember|forget)';
const meeting = '(appointment(s)|meeting(s)|visit(s)|call(s))';

/** The user's own text in requests for a new record, as in "create a task to …". It names no other records. */
export const ownTexts: readonly string[] = [
  '(Add|Put|Stick|Throw) <{text}> (to|on|onto|in) (my|the) (task(s)|to(-)do(s))',
  '(Add|Put|Stick|Throw) <{text}> (to|on|onto|in) my list',
  'note(s) … (saying|that says) <…>',
  `(note(s)|${meeting}) … (note(s)|it|him|her|them|{name}) that <…>`,
  'note that <…>',
  `(${task}|${meeting}) … (to|about|saying|called|entitled|titled|re|regarding) <…>`,
  `(note(s)|${task}|${meeting}) …{colon} <…>`,
  'remind me … that <…>',
  // "Log a call with Eoin, the visit is confirmed"
  'log (a|an) … (call|report)…: <…>',
  // "New task order seals"
  '(task|to-do|todo|reminder), <{taskVerb} …>',
];

/** The words of customers, in reports such as "I met Eoin, he wants a quote, log a call". */
export const remarks: readonly string[] = ['…: <(he|she|they) …>'];

/** The text of a message, as in "text him the parts are here" or "text Aoife I'll be late". */
export const messageTexts: readonly string[] = [
  '(text|message|sms|email|e-mail|mail) (him|her|them) <…>',
  '(saying|that) <…>',
  "<(i'm|i'll|i've|i am|i will|i can|i can't|i have|we're|we'll|we've|we are|we will|we can|we have) …>",
  '<(running … late|on my way) …>',
];
