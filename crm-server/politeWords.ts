import { withDirectSpeech } from './indirectSpeech.ts';
import { createPattern } from './longPatterns.ts';
import { amountWords } from './spokenAmounts.ts';

const greeting =
  "(?:good (?:morning|afternoon|evening)|(?:hello|hi|hey)(?: there)?|excuse me|(?:i['’]?m )?(?:so |very |really )?sorry(?=[ ,.]+(?:(?:but )?(?:can|could|would|will) |please|to bother you))|(?:oh|ah)(?=[ ,])|by the way|(?:oh )?i (?:nearly|almost) forgot|one more thing|before i forget|if you (?:don['’]?t|wouldn['’]?t) mind|if (?:possible|you can)|when you (?:get|have) a (?:chance|moment|minute)|(?:thank you|thanks)(?: very much| so much| for that)?|i['’]?(?:m| am) afraid|i think (?:i|we) should|(?:maybe|perhaps) (?:i|we) should|i (?:believe|think)(?= (?:the|my|our) ))";
const request =
  "(?:(?:and|now|then|so|well|yeah|hey) )*(?:(?:please )?(?:can|could|would|will) you(?: be able to)?(?: please| kindly| possibly| quickly| just| also| maybe)*|i(?:['’]d| would) (?:like|appreciate it if) you(?: could| to)|i (?:want|need) you to|(?:is|would) it(?: be)? possible (?:for you )?to|i was (?:wondering|hoping) (?:if )?you (?:could|can|would)|i(?:['’]?m| was| am) thinking(?: maybe| perhaps| of| about)*(?= (?:an? )?(?:lunch|breakfast|dinner|coffee|meeting|visit|call)\\b)|please(?: to(?! do))?)";

/** Verbs after "could you" that don't begin a request. */
const noRequest = 'mind|see|say|think|be|have|recommend|suggest|explain|understand|hear|speak';

const beginning = new RegExp(`^(?:${greeting}[\\s,.!–-]+)*(?:${request}\\s+(?!(?:${noRequest})\\b)(?=\\p{L}))?`, 'iu');
const wishToSee =
  /^(?:(?:(?:i (?:should|would) (?:like|love)|i['’]d (?:like|love)|i was hoping) to (?:see|look at|have a look at|view)(?= (?:all|the|my|our|which|what|how|every|an? (?:list|overview))\b)|(?:may|can|could) i (?:have|see))(?: (?:a|the) list of)?|(?:make|create|draw up|prepare|get|give|print)(?: me)? an? list of) (?!(?:if|whether|that|you)\b)/iu;

/** Statements before a change, as in "they have asked for a discount so please bring it down to 220,000". */
const findReasonBeforeChange = createPattern(
  `^(?!(?:if|when|what|text|message|e-?mail|remind|note|log|add)\\b)[^?:]{6,90}?(?:,? so |[, ]+(?=please ))(?:please |(?:can|could|would) you (?:please )?)*(?=(?:bring|put|move|push|change|make|set|drop|raise|lower|reduce|increase|cancel) (?:it|that|this)(?: |[\\s.!]*$))(?=.*(?:${amountWords}|\\d|\\p{L}))`,
  'iu',
);

/** Matches "thanks a million", which would otherwise be a question about a million. */
const onlyThanks =
  /^\s*(?:many )?(?:thanks|thank you|cheers)(?:[\s,.!]+(?:a lot|a million|a bunch|very much|so much|again|mate|for (?:that|your help)|that['’]?s (?:great|grand|perfect|all|it|lovely|brilliant|fine)|great|perfect|bye|goodbye))+[\s.!]*$/iu;

/** Messages and notes contain polite words of their own. */
const isMessage = /^(?:text|message|sms|whatsapp|tell|e-?mail|send|write|drop)\b(?! (?:me|us)\b)/i;
const isNote = /\bnotes?\b|\bnote (?:that|down)\b/i;
const isAppointment =
  /^(?:arrange|book|schedule|create|set up|plan|organi[sz]e|put|add)\b.*\b(?:visit|meeting|appointment|call|lunch|demo)\b/i;

const noteOfTask = /^make a note (?:for me )?that (?:i|we) (?:need to|have to|must|should) /iu;

type Rewrite = readonly [pattern: RegExp, replacement: string];
const rewrite = (text: string, rewrites: readonly Rewrite[]) =>
  rewrites.reduce((rest, [pattern, replacement]) => rest.replace(pattern, replacement), text);

const messageVerbs: Readonly<Record<string, string>> = { email: 'email', 'e-mail': 'email', mail: 'email' };
const toVerb = (type: string) => messageVerbs[type.toLowerCase()] ?? 'text';
const messageType = '(?:an? )(?:quick |short )?(text|sms|e-?mail|message)(?: message)?';
const beforeText =
  '(?:saying|that says|with the text|to say|to tell (?:him|her|them)|to let (?:him|her|them) know|(?:and ask|asking|to ask) (?:him|her|them) to(?= ))(?: that)?[\\s:,]+';
const messageToPerson = new RegExp(`^(?:send|write|drop) ([^?]{2,40}?) ${messageType} ${beforeText}(?=\\p{L})`, 'iu');
const messageForPerson = new RegExp(
  `^(?:send|write|drop) ${messageType} to ([^?]{2,40}?) ${beforeText}(?=\\p{L})`,
  'iu',
);
const textAfterPerson =
  /^((?:text|message|sms|e-?mail|tell) [^?]{2,50}?) (?:to say|to tell (?:him|her|them)|and (?:say|tell (?:him|her|them)))(?: that)? (?=\p{L})/iu;

/** Turns "send her a text message to say that …" into "text her saying …". */
const toPlainMessage = (text: string): string =>
  text
    .replace(messageToPerson, (_, name: string, type: string) => `${toVerb(type)} ${name} saying `)
    .replace(messageForPerson, (_, type: string, name: string) => `${toVerb(type)} ${name} saying `)
    .replace(textAfterPerson, '$1 saying ')
    .replace(/^((?:text|message|sms|e-?mail) [^?]{2,50}?) and ask (?:him|her|them) to (?=\p{L}+ \p{L})/iu, '$1 saying ')
    .replace(/^write to ([^?,]{3,40}?) (?:that|saying|to say(?: that)?) (?=\p{L})/iu, 'email $1 saying ')
    .replace(/^tell (?!(?:me|us|every)\b)([^?,]{3,50}?) that (?=\p{L}+ \p{L})/iu, 'text $1 saying ');

const endings: readonly Rewrite[] = [
  [/(?<=\S.*) or so(?=[\s.!]*$)/iu, ''],
  [
    /(?<=\S{3}.*?)[\s,]+(?:so )?(?:can|could|would) you (?:please )?(?:correct|update|change|fix) (?:that|it)(?: please)?[\s.!?]*$/iu,
    '',
  ],
  [
    /(?<=\S.*?)(?<!\b(?:said|say|says|saying|big|with|to|her|him|them))(?:[\s,.]+(?:please|thank you(?: very much| so much)?|thanks(?: a lot| a million)?|at the moment|if you (?:can|could|don['’]?t mind|would)|if possible|when you (?:get|have) a (?:chance|moment|minute)|that(?:['’]?s| is| will be|['’]ll be) (?:all|it)(?: for now| for today)?))+[\s.!]*$/iu,
    '',
  ],
  // "No thank you, that is all"
  [
    /^(no )?(?:thank you |thanks )?(?:that(?:['’]?s| is| will be) )(?:all|everything|it)(?: for now| for today)?$/iu,
    '$1thank you',
  ],
];

/** Titles such as the one in "call mister Hanley". Contacts have none. */
const titles = /(?<!\p{L})(?:mister|mr|mrs|missus)\.? (?=\p{L}{3})/giu;

/** Words that only make a date sound less certain. */
const hesitation: readonly Rewrite[] = [
  [/[\s,]+(?:sometime|some time)(?= (?:next|this|on|in)\b)/iu, ''],
  [/[\s,]+(?:perhaps|maybe|possibly|ideally)(?= (?:on|at|next|in|\p{L}+day)\b)/giu, ''],
];

const creation =
  '(?:create|add|make an?|new|book|schedule|plan|arrange|organi[sz]e|log|remind me|set up|put (?:it|one|an?))';
/** Words without a meaning of their own, as in "book it anyway on Tuesday". They would become a part of the subject. */
const particles =
  '(?:any ?ways?|anyhow|instead(?! of)|regardless|then|though|after all|(?<!\\b(?:do|say|think|hope|be|or|him|her|them) )so)';
/** Matches the request before a particle. In "log a call with Eoin, they were closed so …", the word belongs to what was said. */
const beforeParticle = `(?<=^${creation}\\b(?:(?! (?:i|he|she|they|we|is|are|was|were|will|has|have|had|wants?|needs?|said)(?!\\p{L})).)*)`;
const withoutParticles: readonly Rewrite[] = [
  // "Book it for eleven instead" is about the same appointment.
  [
    /^(?:book|schedule) (it|that)(?: instead)? (?:for|on|at) (?!.*\b(?:for|with) \p{L})(.+) instead[\s.!]*$/iu,
    'move $1 to $2',
  ],
  [new RegExp(`${beforeParticle}(?:[\\s,]+${particles})+[\\s.!]*$`, 'iu'), ''],
  [
    new RegExp(
      `${beforeParticle}(?:[\\s,]+${particles})+(?=,? (?:on|for|at|by|next|this|today|tomorrow|tonight|\\p{L}+day|the(?= \\d))(?!\\p{L}))`,
      'iu',
    ),
    '',
  ],
];

const longForms: readonly Rewrite[] = [
  // "That's sent, mark the task done"
  [
    /^that['’]?s (?:sent|sorted|ordered|paid|finished|booked|fixed)[\s,.;–-]+(?:so |and |please )*(?=(?:mark|tick|cross|close|complete) )/iu,
    '',
  ],
  [/^(?:please )?make sure (?:that )?i (?:do not|don['’]?t) forget to /iu, 'remind me to '],
  // "Cancel the appointment that I have with Westport Seeds"
  [/(?<=\b(?:appointment|meeting|visit|call)) (?:that|which) (?:i|we) have(?= (?:with|in|at|on|for)\b)/iu, ''],
  // "I would prefer to have the reference visit an hour later"
  [/^(?:i|we)(?:['’]d| would) (?:prefer|rather|like)(?: to)? have (?=(?:the|my|our) )/iu, 'i want '],
  // "Can the sales meeting be moved to Monday"
  [
    /^(?:can|could|would) ((?:the|my|our) [^?,]{3,50}?) be (?:moved|changed|pushed|shifted|rescheduled) to /iu,
    'move $1 to ',
  ],
  // "I have sent the revised quote, so that task is finished"
  [/(?<=\S{3}.{5,})[\s,]+so (?:that|this|the) (?:task|one) is (?:finished|done|complete)[\s.!]*$/iu, ''],
  [/^(?:(?:i|we) (?:was|were|am|are) )?(?:just )?wondering (?=how |what |when |where |who )/iu, ''],
  [/(?<=^(?:we|i|they)(?: have|['’]ve)? )(?:unfortunately|sadly|fortunately|thankfully|luckily) /iu, ''],
  // "Let Gerard Hanley know by email that the quote is ready"
  [/^let ([^?,]{3,40}?) know by (text|e-?mail)(?: message)?(?: that)? (?=\p{L})/iu, '$2 $1 saying '],
  // "Make a lead out of Listowel Smokehouse"
  [/^make an? (?:new )?(lead|deal|opportunity) out of (?=\p{L})/iu, 'create a $1 for '],
  // "It is due on the second of January, and it is urgent"
  [
    /(?<=\b(?:task|to-?do|reminder|remind me)\b.*),? (?:and )?(?:it(?:['’]?s| is) due|(?:the )?due date is) (?:on |by )?(?=\S)/iu,
    ' due ',
  ],
  [/(?<=\b(?:task|to-?do|reminder|remind me)\b.*),? (?:and )?it(?:['’]?s| is) urgent(?=[\s.!]*$)/iu, ' high priority'],
  [
    /(?<=\b(?:task|to-?do|reminder|remind me)\b.*),? (?:and )?(?:the )?priority is (high|medium|low)(?=[\s.!]*$)/iu,
    ' $1 priority',
  ],
  // "Remind me an hour before my meeting with Eoin to print the list"
  [
    /^remind me ((?:an?|half an|two|three|\d+) (?:hours?|minutes?|days?) before (?:my|the|our) [^?]{4,50}?) to (?=\p{L}+ (?:the|my|our|an?|some|him|her|them)\b|(?:call|ring|phone|text|email|print|bring|send|check|order|pack|leave) \S)([^?]+)$/iu,
    'remind me to $2, $1',
  ],
  // "Register a new company for me, it is called Wicklow Berries"
  [
    /^(?:register|enter|create|add|set up) an? (?:new )?(company|customer|account|prospect)(?: for me)?,? it is called /iu,
    'create a new $1 called ',
  ],
  [/(?<=\S) please(?= \S)/giu, ''],
  [/(?<=\p{L}) at the moment(?= \S)/iu, ''],
  // "A lead for a company called Atlantic Bakery"
  [/(?<=\bfor) an? (?:new )?(?:company|customer|firm|business|place) (?:called|named)(?= \p{L})/iu, ''],
  // "Remind me when I last met Aoife Brennan"
  [/^remind me (?=when (?:i|we) (?:last|next|first)\b|(?:what|who|where|which|how) (?!to\b))/iu, ''],
  [/(?<=^(?:create|add|make|log|book|set up) (?:an? )?(?:\p{L}+ )?) for me(?= )/iu, ''],
  // "I have already ordered the sample panels, so you can tick that one off"
  [/(?<=\S{3}.{5,})[\s,]+so you can (?:tick|cross|check|mark) (?:that|it)(?: one)? (?:off|as done|done)[\s.!]*$/iu, ''],
  // "I have just come out of a meeting with Pat Buckley"
  [
    /^(i|we)(?:['’]?ve| have)? (?:just )?(?:come|came|got|gotten) out of (?:an? )?(?:meeting|visit|appointment) with /iu,
    '$1 just met ',
  ],
  // "We have a new customer called Glanmire Foods, they are in Cork, and their telephone number is 021 455 6677"
  [
    /^(?:(?:i|we)(?:['’]?ve| have)?(?: got)? )?(an? new (?:customer|client|prospect|account|lead)\b.*?),? (?:and )?(?:they(?:['’]?re| are)|it(?:['’]?s| is)) (?:based |located )?(?=in \p{L})/iu,
    'create $1 ',
  ],
  // "An account for Ballina Salmon, it's in Mayo"
  [
    /(?<=^(?:create|add|open|new|set up)\b(?:.*\b)?(?:customer|client|prospect|account|company|lead)\b.*),? (?:and )?(?:they(?:['’]?re| are)|it(?:['’]?s| is)) (?:based |located )?(?=in \p{L}+(?:,| phone|[\s.!]*$))/iu,
    ' ',
  ],
  [
    /(?<=\bnew (?:customer|client|prospect|account)\b.*),? (?:and )?(?:their|the) (?:(?:tele)?phone(?: number)?|number) is (?=[+\d(])/iu,
    ', phone ',
  ],
];

/**
 * Removes polite words, so that "good afternoon, could you please tell me …, thank you" is understood like its short form.
 * Leaves the text of messages and notes alone.
 */
export function withoutPoliteWords(written: string): string {
  if (onlyThanks.test(written)) return 'thanks';
  const text = written.replace(beginning, '').replace(wishToSee, 'show me ');
  if (isMessage.test(text)) return toPlainMessage(withDirectSpeech(text));
  // "Make a note that I need to bring the boots on Wednesday"
  if (isNote.test(text)) return text.replace(noteOfTask, 'remind me to ') || written;
  const plain = rewrite(text.replace(titles, ''), [
    ...endings,
    ...withoutParticles,
    ...(isAppointment.test(text) ? hesitation : []),
    ...longForms,
  ]);
  const reason = findReasonBeforeChange(plain);
  return (reason ? plain.replace(reason, '') : plain) || written;
}
