import { withDirectSpeech } from './indirectSpeech.ts';
import { createPattern } from './longPatterns.ts';
import { landlineStart, toNewRecord } from './newRecords.ts';
import { isTownName } from './newSales.ts';
import { withoutPoliteWords } from './politeWords.ts';
import { withoutRetractions } from './retractions.ts';
import { correctSpelling } from './spelling.ts';
import { amountWords, withHundreds, withTotalPrice } from './spokenAmounts.ts';
import { withDigitalTimes } from './spokenClock.ts';
import { pastDay, toDescribedRequest, withEmailAddresses, withPhoneNumbers } from './spokenRequests.ts';
import { dayWords, durationWords, lengthWords, timeWords } from './spokenTimes.ts';
import { toChange } from './statedChanges.ts';
import { statementPattern } from './statements.ts';

const meeting = '(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo)';
const purpose =
  '(?:discuss|look|see|measure|check|talk|go|review|show|plan|demo|install|inspect|present|collect|deliver|pick|drop|fix|sign|finish|meet|do|get|give|bring|test|train|agree|introduce|quote|survey|the|a|an)';
const contactVerbs = 'call|ring|phone|text|message|e-?mail';
/** Moments at which nobody calls right away. */
const laterMoment = `(?!today|tonight|yesterday|last|the day before|this morning)(?:${dayWords}|later|in (?:half an|an?|\\d+|two|three|five|ten|fifteen|twenty|thirty) (?:hours?|min(?:ute)?s?)|next (?:week|month)|in the (?:morning|afternoon|evening)|first thing(?: in the morning| tomorrow)?)`;
const weekdayNames = '(?:monday|tuesday|wednesday|thursday|friday|saturday|sunday)';
const isolate = (pattern: string) => `(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`;

/** Verbs of the requests that are rewritten, with their forms after "would you mind". */
const commands: Readonly<Record<string, string>> = {
  add: 'adding',
  arrange: 'arranging',
  book: 'booking',
  call: 'calling',
  create: 'creating',
  dial: 'dialing',
  email: 'emailing',
  enter: 'entering',
  give: 'giving',
  log: 'logging',
  make: 'making',
  message: 'messaging',
  note: 'noting',
  organize: 'organi[sz]ing',
  pencil: 'penciling',
  phone: 'phoning',
  plan: 'planning',
  put: 'putting',
  remind: 'reminding',
  ring: 'ringing',
  schedule: 'scheduling',
  send: 'sending',
  set: 'setting',
  text: 'texting',
  write: 'writing',
};
const plainVerbs = Object.keys(commands).join('|');
const gerunds = Object.values(commands).join('|');
const addingVerbs = 'throw|pop|stick|slot|squeeze|drop|fit|organi[sz]e|line|sort|fix|enter|do|need|want|put';
/** Verbs of other requests that are rewritten. */
const otherVerbs =
  "(?:tell|ask|let) (?:him|her|them)|up (?:it|that)|open an?|start an?|(?:take|make) an? note|take down|save|tick|cross|qualify|move|reschedule|postpone|push|change|update|mark|cancel|delete|connect|telephone|register|record|jot|shoot|drop|ping|bump|be reminded|remember me|diari[sz]e|order|buy|pay|collect|prepare|chase|follow up|close|complete|finish|extend|scrap|call off|put off|don['’]?t let me forget|i['’]m going to (?:see|visit|meet)";

/** Polite or hesitant words before a request. */
const courtesy = [
  'please(?: to)?|quick one|(?:one|another) (?:more |last )?thing|before i forget|omg|like|ever|pet|love|dear|mate|boss|kindly|possibly|perhaps|maybe|just|also|quickly|ok(?:ay)?|so|right|well|now|then|and|hi|hey|hello|there|listen|look|oh|ah|er+m?|um+|eh+|great|thanks|sorry|good (?:morning|afternoon|evening)',
  "(?:can|could|would|will|might) (?:you|u|ye|i|we)(?: be able to| be so kind as to)?|(?:you|we) (?:can|could|would|might)|(?:would|do) you mind|let['’]?s|let me",
  '(?:have you |have ye |you )?got a (?:minute|second|moment) to|(?:is there )?any chance (?:that )?(?:you (?:can|could)|of)|would it be possible (?:for you )?to|do me a favou?r(?: and)?',
  "if you['’]?d be so kind|if (?:it['’]?s|it is) not too much (?:trouble|bother)|if you (?:don['’]?t mind|can|could|have a (?:minute|moment|second))|when you (?:get|have) a (?:chance|minute|moment|second)",
  "i was (?:just )?wondering (?:if|whether)|i(?:['’]?d| would) (?:really )?(?:appreciate it|be (?:very )?grateful) if|it would be (?:great|good|nice|lovely) if",
  "(?:i|we)(?:['’]?d| would)? (?:really )?(?:want|wanted|need|like|love)(?: you)?(?: to)?|what i (?:need|want|['’]?d like)(?: from)?(?: you)? to do is(?: to)?|(?:i )?(?:want|need|wish) to|i(?:['’]d| had) better|(?:would you )?be so (?:good|kind) as to",
].join('|');
const courtesyPattern = new RegExp(
  `^\\s*(?:(?:${courtesy})(?![\\p{L}\\p{N}'’])[\\s,.!:–-]*)+(?=(?:(?<plain>${plainVerbs}|${addingVerbs}|${otherVerbs})|(?<gerund>${gerunds}))(?![\\p{L}\\p{N}'’]))`,
  'iu',
);

/** In "I need to book the forklift on Friday", "book" is a part of the task. */
const bookThing = `book(?= the\\b(?!.*(?:\\b${meeting}|${isolate(timeWords)})))`;

const findContactTask = createPattern(
  `^(?:(?:i|we)(?:['’]?ve| have| will|['’]ll)?(?: got)? )?(?:need to|have to|must|should|got to|gotta|(?<=\\S )to) (?=(?:call|ring|phone|text|e-?mail) [^?]*(?:${laterMoment})(?:,? (?:at )?(?:${timeWords}|\\d{1,2}))?[\\s.!]*$)`,
  'iu',
);

/**
 * Turns "I need to phone Eoin about the visit tomorrow" into a task. Without "need to", the day could be that of the
 * visit.
 */
function withTask(text: string): string {
  const pattern = findContactTask(text);
  return pattern ? text.replace(pattern, 'Remind me to ') : text;
}

/** Removes the words before "book a visit" in "I was wondering if you could book a visit". */
function withoutCourtesy(text: string): string {
  const match = courtesyPattern.exec(text);
  if (!match || new RegExp(`\\b(?:need|have|got) to ${bookThing}`, 'iu').test(text)) return text;
  const request = text.slice(match[0].length);
  const { gerund } = match.groups ?? {};
  const verb = gerund && Object.entries(commands).find(([, form]) => new RegExp(`^${form}$`, 'i').test(gerund))?.[0];
  return verb ? verb + request.slice(gerund.length) : request;
}

const obligation =
  "(?:i(?:['’]m| am) supposed to |(?:(?:i|we)(?:['’]?(?:ve|ll)| have| will)?(?: got)? )?(?:have to|need to|needs? 2|must|gotta|got to|to) )";
const question = 'what|when|who|whom|which|where|why|how|did|do|does|is|are|was|have|has';
const creation = 'create|add|make|book|schedule|plan|log|remind|set|put|new(?! ross)';
const countWords = 'two|three|four|five|six|seven|eight|nine|ten';
const customerType = '(?:lead|deal|opportunity|contact|customer|account)';
const taskVerb =
  '(?:call|ring|phone|text|email|talk|speak|order|buy|send|check|get|pay|pick|book|bring|write|fix|ask|collect|prepare|chase|thank|renew|print|confirm|follow up)';
const person = "(?! with\\b)(?: \\p{L}[\\p{L}’'-]*){1,3}?";
const hasTime = `(?=.*(?:${isolate(timeWords)}|(?:${isolate(dayWords)}) \\d{1,2}(?:[.:]\\d\\d)?(?:[\\s,.]|$)))(?!.*\\?)`;

/** Appointments that people name without a verb. */
const privateEvents =
  'dentist|doctor|gp|physio|haircut|barber|hairdresser|gym|training|workshop|course|conference|interview|funeral|wedding|flight|exam|nct|car service';
const recordType = `${meeting.slice(3, -1)}|call|task|to-?do|reminder|note|comment|deal|lead|opportunity|opportunitie|contact|customer|account|prospect|compan(?:y|ie)|report|price|quote|list`;

const toDiary =
  '(?:so |and |(?:can|could|will|would) you |please )*(?:mark|put|write|enter|note|stick|pop|add)(?: it| that)?(?: down)? (?:(?:in|into|on|to) (?:my |the )?(?:book|diary|calendar)|(?<= (?:it|that) )in)(?: please| thanks)*[\\s.!?]*$';

const reporter = "(?:(?:i|we)(?:['’]?(?:ve|m|re)| have| was| were| am| are)? )?(?:just )?";
const pastVisit = `(?:${reporter}(?:visited|met|saw|left(?! (?:an?|the|him|her|them|it|[^,]{3,30} (?:an?|the) (?:message|voicemail))\\b)|finished(?: up)? (?:with|at)(?! (?:the|that|this|it|my|our)\\b)|had (?:an? )?(?:quick |short |long |good )?${meeting} with|i['’]d an? (?:\\p{L}+ )?${meeting} with|dropped (?:\\p{L}+ ){0,2}?(?:in(?:to)?|off at|out to)|popped in(?:to)?|(?:got )?back from(?! (?:the|lunch|holidays?|leave)\\b)|called (?:in|out|over|down|up|round)(?: to| into|to)?)|(?:(?:i|we) )?(?:was|were) (?:just )?(?:in |out |over )?(?:with|at|in)) `;
const pastCall = `${reporter}(?:(?:got |came )?off the phone|tried (?:to (?:call|ring|phone)|(?:call|ring|phon)ing)|(?:was )?(?:just )?(?:talking|speaking|chatting)(?= (?:to|with)\\b)|spoke|talked|chatted|rang|phoned|called(?! (?:in|out|over|down|up|round)\\b)|had an? (?:\\p{L}+ )?(?:chat|call|word|conversation|natter)(?= with\\b)|(?:got|had|took) an? (?:\\p{L}+ )?call(?= from\\b)|was on(?= to\\b)) `;
/** Matches the beginning of "Una Power rang on Tuesday". */
const incomingCall =
  "(?!(?:i|we|who|what|when|did|has|have|the|an?|any|no|if|log|note|task|remind|new(?! ross)|add|create)(?!\\p{L}))\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*){0,6}? (?:just )?(?:rang|phoned|called|was on)(?: me| us| back| in| again)*";

/** Matches a person or company and what the user has learned there, without a question or another request. */
const learned = `[,.;–-]\\s+(?!(?:so |and |then |please |can you )*(?:${question}|${creation}|${plainVerbs}|show|list|find|open|any|move|push|change)\\b)(?!.*\\b(?:log|remind|note|report|diary|calendar)\\b)[^?]*?(?=[\\s.!]*$)`;
const remark = `(?=\\p{L})[^?,]{3,60}${learned}`;

const hasNew = "(?:['’](?:s|ve)| has| have)(?: got)? an? new";
const beforeNumber = '(?=\\+?[\\d(][\\d\\s()-]{6,}[\\s.!]*$)';

/** Adds the article that people leave out, as in "schedule call with Una" or "log visit to Dunmore". */
const withArticle = (text: string): string =>
  text.replace(
    /^(?:please )?(?:create|add|schedule|book|plan|arrange|log|set up) (?=(?:new )?(?:call|visit|meeting|task|reminder|lead|deal)(?! report| number|s)(?!\p{L}))/iu,
    (command) => `${command}a `,
  );

/** Types of the records that users add notes to. */
const notedType = `(?:deal|opportunity|lead|account|customer|company|contact|task|call|review|${meeting.slice(3, -1)})`;

/** A name that isn't followed by the text of a message, as in "text Ronan I'm there on Monday". */
const recipient =
  "(?! with\\b)(?: (?!(?:i|we|he|she|they|him|her|them|nice|good|great|lovely|glad|you|it|that|the|my|our|your|is|are|will|can|saying|to|about|re|regarding|on|happy|thanks|ok|yes|no|not|see|running|be|have|call|with)(?!\\p{L}))\\p{L}[\\p{L}’'-]*){1,3}?";
const missedMeeting = `i (?:won['’]?t|will not|can['’]?t|cannot|can not)(?: be able to)? (?:make(?: it to)?|do|attend|get to) ((?:the|my|our|today['’]?s|tomorrow['’]?s|\\p{L}+day['’]?s) [^?,]*?${meeting}[^?,]*?)[\\s,;–-]+(?:so |and |can you |please )*`;
const spokenDay = `(?:on |next |this )?(?:${dayWords})`;
const spokenTime = `(?:(?:at |@ ?)?(?:${timeWords}|\\d{1,2}(?:[.:]\\d\\d)?(?![\\p{L}\\p{N}]))|(?:around|about) (?:\\d{1,2}|one|eleven|twelve|${countWords})(?![\\p{L}\\p{N}]))`;
/** Short or roundabout forms of requests, and plain ones for them. The first match counts. */
const rewrites = [
  // "Task for tomorrow ring Lucia about the doors", "new task for Eoin Gleeson send the brochure"
  [
    `^(?:(?:(?:i|we) (?:need|want)|create|add|make|new|put (?:down|in)|an?) )*(task|reminder|to-?do) ((?:(?:for|on|by|due) )?(?:${dayWords}|(?:next|this) (?:week|month))),? (?:to )?(?=${taskVerb}\\b|(?!(?:with|for|at|about|from|to|and|in|on|by|called|that|saying|please|high|low|medium|urgent|morning|afternoon|evening)\\b)\\p{L}+ (?:the|my|our|an?|some|his|her|their) )`,
    'Create a $1 $2 to ',
  ],
  [`^(?:(?:create|add|make|new|an?) )*(task|reminder|to-?do) for(${person}) (?=${taskVerb}\\b)`, 'Create a $1 for$2: '],
  // "A task for the tunnel freezer deal call Gerard"
  [
    `^(?:(?:create|add|make|new|an?) )*(task|reminder|to-?do) for ((?:the|my|our) (?:[\\p{L}’'-]+ ){0,5}${notedType}) (?=${taskVerb} \\p{L})`,
    'Create a $1 for $2: ',
  ],
  // "A follow-up task for the compressor quote", "a task for the Christmas party"
  [
    `^(?:(?:create|add|make|new|set up|an?) )*(?:follow[- ]?up (?:task|reminder|to-?do)) (?:for|on|about) (?=(?:the|my|our|his|her|their) )`,
    'Create a task to follow up on ',
  ],
  [
    `^(?:(?:create|add|make|new|set up|an?) )+(task|reminder|to-?do) for (?=(?:the|my|our|his|her|their) (?!(?:one|first|second|last|next)\\b|(?:[\\p{L}’'-]+ ){0,5}?${notedType}\\b)\\p{L})`,
    'Create a $1 about ',
  ],
  // "Put a reminder in for tomorrow morning to defrost the freezer"
  [
    `^(?:put|stick|pop|add|set) (an? (?:task|reminder|to-?do)) (?:in|down)(?: there)? (?=(?:for|on|at|to|about|${dayWords})(?!\\p{L}))`,
    'Create $1 ',
  ],
  ['^write an? (?=(?:call|visit) report\\b)', 'Log a '],
  // "New account for a customer called Murphys Ice Cream"
  [
    '^((?:create |add |open )?(?:an? )?(?:new )?)(?:account|company) (?:for|as) an? (?:new )?(customer|prospect)(?: called| named)? ',
    '$1$2 ',
  ],
  // "Set it to done"
  [
    '^(?:set|change|put|switch|make|mark) (it|this|that)(?: to| as)? (?:done|finished|completed?)[\\s.!]*$',
    'Mark $1 as completed',
  ],
  // "New meeting internal sales review Friday from nine to ten"
  [
    `^(?:create |add )?(?:an? )?new (meeting|appointment) (?!(?:with|at|to|for|on|in|about|called|named|next|this|from|by|${dayWords})(?!\\p{L}))(\\p{Ll}+(?: \\p{Ll}+)*?) (?=(?:on )?(?:${dayWords}))`,
    'Create a $1 called $2 ',
    'su',
  ],
  // "Lunch on the 8th with Una Power"
  [
    `^(lunch|breakfast|dinner|coffee) ((?:on |next )?(?:${dayWords})(?:,? at (?:${timeWords}|\\d{1,2}|one|two|twelve))?) with (?=\\p{L})`,
    'Create a $1 $2 with ',
  ],
  // "Visit Mallow Grain on Tuesday morning"
  [
    `^(?:visit|see|meet) (?!(?:me|us|him|her|them|it|who|what|if|to|with|at|in|some(?:one|body)|people|customers|the (?:first|second|third|last))\\b)([^?,]{3,40}?) (?=(?:on |next )?(?:${dayWords}))(?!.*(?:\\?| and | at ))`,
    'Create a visit with $1 ',
  ],
  // "I owe Helen a call"
  [`^i (?:still )?owe(${person}) an? (call|ring|text|e-?mail|visit)(?: back)?(?= |[\\s.!]*$)`, 'Remind me to $2$1'],
  // "Lunch with Una Power on Friday"
  ...Object.entries({ lunch: ' at 13:00', breakfast: ' at 8:00', dinner: ' at 19:00', coffee: '' }).map(
    ([meal, hour]) => [
      `^(${meal} with (?:(?! at )[^?,]){3,40}?) (?=(?:on )?(?:${dayWords})[\\s.!]*$)`,
      `Create an appointment, $1${hour} `,
    ],
  ),
  // "Set up something with him next week"
  ['^(?:set up|book|schedule|arrange|organi[sz]e|plan) something (?=(?:with|at) )', 'Create a meeting '],
  ['^(?:schedule|arrange|plan) one (?=(?:for|on|at) )', 'Create a visit there '],
  // "Ronan Kerrigan moved his meeting to four"
  [
    `^(\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+)?) (?:has |wants )?(?:moved|pushed|postponed|brought|changed) (?:his|her|their|our|the) (${meeting}) to (?=[^?]+$)`,
    'Move the $2 with $1 to ',
  ],
  // "Remind me on the fourth of February it's Aoife's birthday"
  [`^remind me ((?:on )?(?:${dayWords})),? (?=it['’]?s )`, 'Remind me $1 that '],
  // "Make Pat Buckley the main contact of Mallow Grain"
  [
    '^make ([^?,]{3,40}?) the (?:main|primary) contact (?:of|for|at|in) ([^?,]+?)[\\s.!]*$',
    'Change the main contact of the account $2 to $1',
  ],
  // "Sorry, I mean text her"
  [
    `^(?:(?:no|sorry|oh|actually|wait)[\\s,]+)*i (?:mean|meant)[\\s,]+(?=(?:${contactVerbs}|open|show|move|cancel|book|create) )`,
    '',
  ],
  // "That's done, tick it off"
  [
    "^(?:(?:ok(?:ay)?|and|right|grand)[\\s,]+)*(?:it|that)(?:['’]?s| is) (?:done|sorted|finished)[\\s,.;–-]+(?:so |and |(?:can|could) you |please )*(?:tick|cross|check|strike|mark|take|close) (?:it|that)(?: one)?(?: off| done| as done| out)*[\\s.!]*$",
    'Mark it as completed',
  ],
  // "Change the name to Cold room, phase two"
  [
    '^(?:and |can you |please )*(?:rename (?:it|this|that)|(?:change|set) (?:the|its) name) (?:to|as) (?=\\S)',
    'call it ',
  ],
  // "No sixty", after a deal of 50,000
  ...['twenty', 'thirty', 'forty', 'fifty', 'sixty', 'seventy', 'eighty', 'ninety'].map((word, index) => [
    `^(?:(?:no|sorry|actually|oh)[\\s,]+)+${word}[\\s.!]*$`,
    `Make it ${10 * (index + 2)}`,
  ]),
  // "Call the Mallow Grain office"
  [
    '^(call|ring|phone) (?:the |up )*([^?,]{4,40}?) (?:office|reception|switchboard)[\\s.!]*$',
    '$1 $2 on the office number',
  ],
  // "Kerrigan moved the quote review to tomorrow"
  [
    `^(?:(?:yeah|so|ok|and|hey) )*(?!(?:${question}|i|we|they|he|she|please|can|could)\\b)([^?,]{3,40}?) (?:has |have |wants to |want to |asked to |needs to )?(?:moved?|pushed?|postponed?|brought|bring|changed?) ((?:the|our|my) [^?,]{3,50}?) to (?=(?:${spokenDay}|${spokenTime}|next (?:week|month)|one|eleven|twelve|${countWords})(?!\\p{L}))(?=[^?]+$)`,
    'Move $2 with $1 to ',
  ],
  // "The reference visit tomorrow, can we make that eleven"
  [
    `^(?:(?:yeah|so|ok|and|hey) )*((?:the|my|our) [^,:?]{3,40}?),? (?:(?:can|could) (?:you|we) |please )+make (?:it|that) (?=(?:${spokenDay}|${spokenTime}|(?:one|eleven|twelve|${countWords}))(?!\\p{L}| hour| min))`,
    'Move $1 to ',
  ],
  // "Put me down as busy on Friday from two to five"
  [
    `^(?:put|mark|set) me (?:down )?as (busy|away|out|off|out of (?:the )?office|on leave|on holidays?|unavailable) (?=(?:on |for |from )?(?:${dayWords}|next week))`,
    'Create an appointment called $1 ',
  ],
  // "Touch base with Ronan on Wednesday"
  [
    `^(?=(?:touch base|check in|get back|follow up|reach out|get in touch|catch up by phone) (?:with|to) [^?,]{3,40}? (?:on |by |before )?(?:${laterMoment})[\\s.!]*$)`,
    'Remind me to ',
  ],
  // "Mark hot the lead for Listowel Distillery"
  ['^(?:mark|make|set|put) (?:as )?(hot|warm|cool|cold) (the [^?,]{3,60}?)[\\s.!]*$', 'Change the rank of $2 to $1'],
  [
    '^(?:mark|make|set|put) (?:as )?(high|medium|low|top) priority (the [^?,]{3,60}?)[\\s.!]*$',
    'Change the priority of $2 to $1',
  ],
  [
    '^(?:make|mark) ((?:the|my) [^?,]{3,60}?|it|that|this) (?:as )?a priority[\\s.!]*$',
    'Change the priority of $1 to high',
  ],
  // "Make the reference visit a site visit"
  [
    `^(?:make|turn|change) ((?:the|my|our) [^?,]{3,50}?) (?:in)?(?:to )?an? (site visit|demo|call|meeting)[\\s.!]*$`,
    'Change the type of $1 to $2',
  ],
  // "Compressor exchange for Kerrigan slipped to February"
  [
    `^(?!(?:${question}|${creation}|it|that|this|the|my|our|they|he|she)\\b)([^?,]{4,50}? (?:for|at|with|in) [^?,]{3,40}?)(?: has| is| was)? (?:slipped|moved|pushed|delayed|postponed|gone)(?: out| back)? to (?=(?:the )?(?:end of |beginning of |mid[- ])?(?:january|february|march|april|may|june|july|august|september|october|november|december)\\b)`,
    'Change the close date of the $1 deal to ',
  ],
  // "The reference visit is in Dublin now, not Killaloe"
  [
    `^((?:the|my|our) (?:[^?,]{2,40} )?(?:${meeting}|call|review|walk)) (?:is|will be) (?:now )?(?:in|at) (\\p{L}[^?,]{2,30}?)(?: now|,? not (?:in |at )?[^?,]+| now,? not (?:in |at )?[^?,]+)[\\s.!]*$`,
    'Change the location of $1 to $2',
  ],
  // "Kerrigan went with someone else for the compressor, mark it lost"
  [
    `^([^?,]{3,40}?) went (?:with|for|to) (?:some(?:one|body) else|a competitor|another (?:company|crowd|supplier)) (?:for|on) (the [^?,]{3,40}?)(?:[\\s,;.–-]+(?:so )?(?:mark|set|close) (?:it|that)(?: as| to)? lost)?[\\s.!]*$`,
    'Change the status of $2 deal with $1 to lost',
  ],
  // "Spoke to Helen Power about the racks"
  [`^(?=(?:spoke|talked|chatted) (?:to|with) )([^?,]{3,40}? about [^?]{3,60}?)[\\s.!]*$`, '$1, log a call'],
  // "I need ten minutes with Caoimhe next Thursday at three thirty"
  [
    `^(?:i|we)(?:['’]d| would)? (?:need|want|like)(?: to have)? (${lengthWords}) with ([^?,]{3,40}?) (?=(?:${spokenDay}|${spokenTime})(?!\\p{L}))([^?]+?)[\\s.!]*$`,
    'Create a meeting with $2 $3 for $1',
  ],
  // "He can be reached on 022 66 110"
  [
    `^(?:you can (?:reach|get|call) (?:him|her|them)|(?:he|she|they) can be (?:reached|contacted)|(?:he|she|they)['’]?(?:s| is| are|re)) (?:on|at) ${beforeNumber}`,
    'Change their mobile number to ',
  ],
  // "I won't make the team call"
  [
    `^i (?:won['’]?t|will not|can['’]?t|cannot|can not)(?: be able to)? (?:make(?: it to)?|do|attend|get to) ((?:the|my|our|(?:today|tomorrow|\\p{L}+day)['’]?s) [^?,]*?(?:${meeting}|call|review|walk)(?: (?:on )?(?:${dayWords}))?)[\\s.!]*$`,
    'Mark $1 as canceled',
  ],
  // "I want to visit someone in Dingle next week, who should I see"
  [
    "^(?:(?:i|we)(?:['’]?(?:d|m|re)| am| are)? (?:want|like|need|plan|have|going) to )?(?:visit|see|meet|call to) (?:some(?:one|body)|people|a few (?:people|customers)|customers|a customer) in (\\p{L}+)(?= next| on| this| today| tomorrow|,| who|[\\s.!?]*$)(?!.*\\bat \\S).*$",
    'customers in $1',
  ],
  // "He says eleven is better, move it"
  [
    `^(?!(?:i|we)\\b)\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*)? (?:says|said|thinks|prefers)(?: that)? (${spokenDay}(?:,? ${spokenTime})?|${spokenTime}(?:,? ${spokenDay})?|one|eleven|twelve|${countWords})(?: (?:is|would be|suits)(?: him| her| them)?(?: much)?(?: better| best| good| fine| easier)?)?(?:[\\s,.;–-]+(?:so |and |please |can you )*(?:move|change|push|make) (?:it|that)(?: then| so)?)?[\\s.!]*$`,
    'Move it to $1',
  ],
  // "Add a reminder the day before the reference visit to check the directions"
  [
    '^(?:add|set|create|put in|make|new)(?: me)? (?:an? )?(?:task|reminder|to-?do) (?=(?:the|an?|one|two|three|half|\\d+) (?:[\\p{L}-]+ )?(?:days?|hours?|minutes?|mins?|night|evening|week) before )',
    'Remind me ',
  ],
  // "Put that in as a deal"
  [
    '^(?:and )?(?:put|log|add|save|enter|record|set) (?:it|that|this)(?: in| down| up)? as an? (?:new )?(deal|lead|opportunity)(?= |[\\s.!]*$)',
    'Create a new $1 for them',
  ],
  // "I'm at the reference visit now"
  [
    `^(?:i['’]?m|i am|we['’]?re|we are) (?:now |just )?(?:at|in) ((?:the|my|our) [^?,]{3,40}(?:${meeting}|call|review|walk))(?: now| today| at the moment)?[\\s.!]*$`,
    'show me $1',
  ],
  // "Gerard wants to meet on Tuesday instead"
  [
    `^(?!(?:${question}|i|we|he|she|they)\\b)([^?,]{3,40}?) (?:wants|would like|['’]d like|prefers|asked|would prefer)(?: to (?:meet|do it|have it|see me|come))?(?: up)? (?:on |at |for )?(${spokenDay}(?:,? ${spokenTime})?|${spokenTime}(?:,? ${spokenDay})?) instead[\\s.!]*$`,
    'Move the meeting with $1 to $2',
  ],
  // "I have to be in Cork on the seventh from two to five"
  [
    `^${obligation}be ((?:in|at) [^?,]{3,30}?) (?=(?:${spokenDay}),? (?:from|at|between|all) )([^?]+?)[\\s.!]*$`,
    'Create an appointment called $1 $2',
  ],
  // "First thing Monday, send the contract to Una"
  [
    `^(?:(?:first thing )(?:on )?|on )(${dayWords}),? (?=(?:${taskVerb}|drop|deliver|finish|update|prepare|review) (?!with|at|to|for)\\p{L})`,
    'Remind me $1 to ',
  ],
  [
    '^(?:and |ok |just |then )*try (?:the|his|her|their) (?:office|landline|work)(?: number| phone)?(?: then| instead| so)?[\\s.!]*$',
    'Call them on the office number',
  ],
  // "No, I mean a meeting at three tomorrow with the team"
  [
    `^(?:(?:no|sorry|actually|oh)[\\s,]+)+i (?:mean|meant) (?=(?:an?|another) (?:\\p{L}+ )?(?:${meeting}|call|task|reminder|note|lead|deal) \\p{L})`,
    'Create ',
  ],
  // "I can't make it, ask him for the twelfth"
  [
    `^(?:i (?:can['’]?t|cannot|won['’]?t) make it[\\s,.;–-]+(?:so )?)?ask((?: him| her| them)|${recipient}) (?:for|about) (${dayWords}|the (?:\\d|\\p{L}+(?:th|first|second|third)\\b)\\S*)(?: instead)?[\\s.!?]*$`,
    'Text$1 saying does $2 suit',
  ],
  // "Ask Gerard about the invoice"
  [`^ask(?! (?:me|us)\\b)(${recipient}| him| her| them) about (?=\\p{L})(?![^?]*(?:${dayWords}))`, 'Text$1 about '],
  // "And call her after"
  [
    '^(?:and |then )*(call|ring|phone|text|email) (him|her|them) (?:after|afterwards?|after that|later on|in a bit|in a while)[\\s.!]*$',
    'Remind me to $1 $2 later',
  ],
  // "I spoke to Fergal"
  [
    `^(?=(?:i|we)(?:['’]ve| have)? (?:just )?(?:spoke|spoken|talked) (?:to|with) )(?!.*\\b(?:${question}|and|but|about)\\b)([^?,]{8,50}?)[\\s.!]*$`,
    '$1, log a call',
  ],
  // "Ronan asked for a discount on the compressor"
  [
    `^(?!(?:${question}|${creation}|${plainVerbs}|i|we|he|she|it|they|you|that|this|there|the|my|our|an?|any|no|if)(?!\\p{L}))(\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+)?) (?:has |have |just )?(?:asked for(?! an? (?:meeting|visit|call|demo|appointment))|complained about|is worried about|is (?:un)?happy with|agreed to|accepted|refused|turned down) [^?]{4,}$`,
    'Add a note for $1: $&',
  ],
  // "I won't be seeing Sinéad today"
  [
    `^(?:i|we) (?:won['’]?t be|['’]?m not|am not|are not|['’]?re not) (?:seeing|meeting|visiting) ([^?,]{3,40}?) (${dayWords})[\\s.!]*$`,
    'Mark the meeting with $1 $2 as canceled',
  ],
  // "Bandon Distillery want us to call them back on Monday"
  [
    `^(?!(?:${question}|i|we|he|she|they)\\b)([^?,]{3,40}?) (?:wants?|asked|needs?|would like) (?:us|me) to (call|ring|phone|text|e-?mail|visit) (?:him|her|them)(?: back| again)?((?: (?:on |at |by )?(?:${dayWords})(?:,? ${spokenTime})?| next (?:week|month))?)[\\s.!]*$`,
    'Remind me$3 to $2 $1',
  ],
  // "Write that down, he wants a second quote"
  [
    '^(?:write|note|jot|take|put) (?:that|this|it) down[\\s,:;–-]+(?=(?:he|she|they|we|it|the|that)(?!\\p{L}))',
    'Add a note: ',
  ],
  // "Appointment tomorrow 11 am dentist"
  [
    `^(?:an? |new )*(?:appointment|meeting),? (${spokenDay},? ${spokenTime}|${spokenTime},? ${spokenDay}),? (?!(?:with|at|for|about|to|in|from|until|till|and|on|or)(?!\\p{L}))(\\p{L}[^?,]{2,40}?)[\\s.!]*$`,
    'Create an appointment, $2 $1',
  ],
  // "No, on the landline", after a call
  [
    '^(?:no[\\s,]+|and |ok )*(?:on|use|try) (?:the|his|her|their) (?:landline|office(?: number| phone)?|work(?: number| phone)?)[\\s.!]*$',
    'Call them on the office number',
  ],
  [
    '^(?:no[\\s,]+|and |ok )*(?:on|use) (?:the|his|her|their) (?:mobile|cell)(?: number| phone)?[\\s.!]*$',
    'Call their mobile',
  ],
  // "The chance is fifty-fifty"
  [
    "^(?:(?:it['’]?s|the chances?(?: is| are)?|i['’]d say|at|maybe) )*fifty[- ]fifty[\\s.!]*$",
    'Change the win probability to 50%',
  ],
  // "Note for tomorrow's visit, bring boots"
  [
    `^(?:an? )?(?:quick |short )?note (?:for|on|about) ((?:today|tomorrow|\\p{L}+day)['’]?s (?:[\\p{L}’'-]+ ){0,4}?${notedType})[\\s,:;–-]+(?!(?:in|at|with|for|of|on|to|that|saying)(?!\\p{L}))(?=\\p{L}+ \\p{L})`,
    'Add a note for $1: ',
  ],
  // "Go back on Tuesday", after a visit
  [
    `^(?:i['’]ll |i will |and )*go back(?: there)? (?=(?:${spokenDay}|next week)(?!\\p{L}))(?=[^?]{3,30}$)`,
    'Create a visit there ',
  ],
  // "The Kerrigan deal is in the bag"
  [
    "^(the [^?,]{3,50}? (?:deal|job|order)|it|that)(?:[’']s| is) (?:now )?(?:in the bag|ours|done and dusted)[\\s.!]*$",
    'Mark $1 as won',
  ],
  // "Dunmore Bakery new email accounts@dunmore.example"
  [
    '^(?!(?:the|his|her|their|its|my|new)\\b)(?!.*\\b(?:has|have|is|got|with|add|a)\\b)([^?,:]{3,40}?)[\\s,:]+new (mobile|phone|e-?mail)(?: number| address)?[\\s:,]+(?=\\S+@\\S+$|[+\\d(][\\d\\s()-]{5,}[\\s.!]*$)',
    'Change the $2 of $1 to ',
  ],
  // "It's a customer", after a new account
  ["^(?:it['’]?s|it is|that['’]?s|they['’]?re|they are) an? (customer|prospect)[\\s.!]*$", 'Change the type to $1'],
  // "Add ten percent to all deals"
  [
    '^(?:add|put|knock|take) ([^?,]{2,30}?(?:%| percent| per cent| thousand|k)) (?:on|to|onto|off|from) (?=(?:all|every|each)(?!\\p{L}))',
    'Change the amount by $1 of ',
  ],
  // "Book the twelfth and the thirteenth for training"
  [
    '^(?:book|block|reserve|keep)(?: out| off)? (the \\p{L}*(?:th|first|second|third)|the \\d+\\p{L}\\p{L}) and (the \\S+) for (?!an?\\b)(\\p{L}[^?,]{2,40}?)[\\s.!]*$',
    'Create an appointment called $3 on $1, another on $2',
  ],
  // "We won Tralee Cider for forty thousand"
  [
    `^(?:we|i)(?:['’]ve| have)?(?: just)? won (?!(?:the|it|that|this|an?|them|all|any|over|two|three|\\d)\\b)([^?,]{3,40}?)((?: for (?:${amountWords}))?)[\\s.!]*$`,
    'Mark the deal with $1 as won$2',
  ],
  // "Book ten", after "am I free on Friday at ten"
  [`^book (?:it )?(?:for )?(one|eleven|twelve|${countWords})[\\s.!]*$`, 'book it at $1'],
  // "Ronan Kerrigan's job title is CEO", "Kerrigan's next step is to send the contract"
  [
    `^(?!(?:${question}|the|his|her|their|its|my)\\b)([^,?]{3,40}?)['’]?s (job title|next step) is (?:now )?(?:to )?(?=\\p{L}[^?]+$)`,
    'Change the $2 of $1 to ',
  ],
  // "Can I make the team call". The polite words have already been removed.
  [`^make (?:it to )?((?:the|my|our) (?:[^?,]{2,30} )?(?:${meeting}|call|review|walk))[\\s.?!]*$`, 'when is $1'],
  // "Up it to two fifty"
  ['^(?:and )?up (it|that|the [^?,]{3,50}?) to (?=\\S)', 'Change the amount of $1 to '],
  [
    '^(?:and )?(?:increase|raise|lower|reduce|bump|drop|cut) (it|that)(?: up| down)? to (?=\\d{2,3}[\\s.!]*$)',
    'Change the amount of $1 to ',
  ],
  // "Around seventeen thousand", after a new deal
  [
    `^(?:(?:it['’]?s|that['’]?s|say|maybe|about|around|roughly|probably) )+(${amountWords})(?: euros?)?[\\s.!]*$`,
    'Make it $1',
  ],
  // "Bring the catalog", after a new meeting
  [
    '^(?=bring (?:the|some|my|an?|our) (?:[\\p{L}’-]+ ?){1,4}[\\s.!]*$)(?!.*\\b(?:forward|back|up|down|earlier|later)\\b)',
    'Remind me to ',
  ],
  // "It's from the trade fair", "they came from the website"
  ...Object.entries({
    web: 'web(?:site)?|internet',
    'trade show': '(?:trade )?(?:show|fair)',
    referral: 'referral',
  }).map(([source, words]) => [
    `^(?:(?:and|oh|by the way),? )*(?:(?:it|that|they|he|she)(?:['’]?s| is| was|['’]re| are)?|(?:the |its )?source(?:['’]?s| is)?)(?: came| come)?(?: from| through| via| off)?(?: the| our| a)? (?:${words})[\\s.!]*$`,
    `Change the source to ${source}`,
  ]),
  // "We signed the deal with Dunmore Bakery"
  [
    "^(?:we|i)?(?:['’]ve| have)?(?: just| finally)? ?signed (?:the |an? )?(?:contract|deal|order|papers) (?:with|for|in|at) ([^?,]{3,40}?)[\\s.!]*$",
    'Mark the deal with $1 as won',
  ],
  // "Make it dinner at seven", "make it a demo"
  [
    `^(?:(?:no|actually|sorry|and|oh)[\\s,]+)*make (?:it|that) (?:an? )?(lunch|breakfast|dinner|coffee),? (?:at |for |around )?(?=\\d)(.+?)(?: instead)?[\\s.!]*$`,
    'Move it to $2, $1',
  ],
  // "Try him again", "try his mobile"
  ['^(?:and |ok |just )*(?:try|ring|call|phone) (?:(him|her|them|it) )?again[\\s.!]*$', 'Call them'],
  // "Try again tomorrow"
  [
    `^(?:(?:and|ok|just|i['’]ll|i will) )*try(?: (him|her|them|it))? again ((?:on |at )?(?:${laterMoment})(?:,? ${spokenTime})?)[\\s.!]*$`,
    'Remind me $2 to call them',
  ],
  ['^(?:and |ok |just )*try (him|her|them)[\\s.!]*$', 'Call $1'],
  [
    '^(?:and |ok |just )*try (?:(?:him|her|them) (?:on|at) )?(?=(?:his|her|their|the) (?:mobile|office|landline|work|phone)(?: number| phone)?(?: then| instead| so)?[\\s.!]*$)',
    'Call ',
  ],
  // "Make it an appointment", after a new task
  [
    `^(?:(?:actually|no|and|sorry)[\\s,]+)*(?:make|turn) (?:it|that|this) (?:into )?an? (?:new )?(task|to-?do|${meeting.slice(3, -1)}|call|lead|deal|opportunity)(?: instead)?[\\s.!]*$`,
    'No, a $1',
  ],
  ['^(?:take (?:that|it) back|(?:put|change|set) (?:it|that) back)(?: again| please)?[\\s.!]*$', 'Undo it'],
  // "Make it warm and source web"
  [
    '^make (?:it|this|that) (hot|warm|cool)(?: and|,)+ (?:the )?source(?: is)? (?=\\p{L}+)',
    'Change the rank to $1 and the source to ',
  ],
  // "Tick that off"
  ['^(?:and |so |please )*(?:tick|cross|check|strike) (?:it|that|this)(?: one)? off[\\s.!]*$', 'Mark it as completed'],
  // "Read me the first one"
  ['^read (?:me |out )*(?=the (?:first|second|third|fourth|fifth|last|next)\\b)', 'show me '],
  // "Next step is a quote by Friday"
  [`^(?:the )?next step is (?:to )?(?=[^?]* (?:${dayWords}|next (?:week|month))[\\s.!]*$)`, 'Create a task: '],
  // "And her email to una@tramore.example", after another change
  [
    '^(?:and|also)(?: also)? (?:the|its|his|her|their) ((?:job )?title|e-?mail|mobile|phone|number|close date|closing date|due date|amount|value|revenue|budget|stage|status|priority|rank)(?: number| address)? to (?=\\S)',
    'Change the $1 to ',
  ],
  // "To three", after "move my two o'clock"
  [
    `^(?:to|until|till) (?=(?:${spokenDay}(?:,? ${spokenTime})?|${spokenTime}(?:,? ${spokenDay})?|(?:one|eleven|twelve|${countWords})(?: (?:thirty|fifteen|forty[- ]five))?)(?:,? (?:at )?(?:the )?same time)?[\\s.!]*$)`,
    'Move it to ',
  ],
  // "Close the heat recovery deal in Clonmel, we won it"
  [
    "^(?:close|mark|update) ((?:the|my|our) [^?,]{3,60}?),? (?:because )?(?:we|i)(?:[’']ve)?(?: just)? (won|lost) it[\\s.!]*$",
    'Mark $1 as $2',
  ],
  // "Book a slot with Pat Buckley next Wednesday morning"
  [
    '^(?:book|get|find|put in|create|set up)(?: me)? (?:an? (?:slot|time)|some time|time) (?=with )',
    'Create a meeting ',
  ],
  // "Gerard Hanley wants to meet on Tuesday at ten", "Una Power asked for a call on Friday"
  [
    `^(\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){0,2}?) (?:wants?|asked|would like|['’]d like|is looking|needs) (?:for |to have )?(an? (?:meeting|visit|call|demo|appointment)) (?=(?:on |at |next )?(?:${dayWords}|${timeWords}))(?!.*\\?)`,
    'Create $2 with $1 ',
  ],
  [
    `^(\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){0,2}?) (?:wants?|asked|would like|['’]d like) to (?:meet|see)(?: me| us| up)? (?=(?:on |at |next )?(?:${dayWords}|${timeWords}))(?!.*\\?)`,
    'Create a meeting with $1 ',
  ],
  // "I promised to ring Una tomorrow", "I forgot to ring Gerard"
  [`^i(?:['’]ve)? (?:promised|forgot|meant) to (?=${taskVerb} \\S)`, 'Remind me to '],
  // "We got the order from Cahir Dairies", "Gerard Hanley signed the contract"
  [
    "^(?:we|i)(?:[’']ve| have)?(?: just| finally)? (?:got|won|landed) (?:the|an) (?:order|contract|job|deal) (?:from|with|for|in|at) ([^?,]{3,40}?)[\\s.!]*$",
    'Mark the deal with $1 as won',
  ],
  [
    '^[^?,]{3,40}? (?:has |have |just |finally )*signed (?:the (?:contract|deal|order|quote|papers) )?for (the [^?,]{3,40}?)(?: today| yesterday| this morning)?[\\s.!]*$',
    'Mark $1 as won',
  ],
  [
    '^(?!(?:i|we|he|she|they)\\b)([^?,]{3,40}?) (?:has |have |just |finally )*signed(?: the (?:contract|deal|order|quote|papers))?(?: today| yesterday| this morning)?[\\s.!]*$',
    'Mark the deal with $1 as won',
  ],
  // "Add a picture to the visit with Aoife"
  [
    '^(?:add|put|stick|save) (?:an?|the|this|that|my|some|these) ((?:picture|photo|image|file|document|pdf|attachment|drawing|scan)s?) (?:to|on|in|with) (?=\\S)',
    'Attach a $1 to ',
  ],
  // "Email from Marta Silva, she accepts the quote"
  ['^(?:(?:i |we )?(?:just )?(?:got|had) )?(?:an? )?e-?mail from (?=\\p{L}[^?]{6,}$)', 'Log an email report for '],
  ['^(?:log|record|note) (?:an? |the |my )?e-?mail (?!reports?\\b)(?:to|from|with) ', 'Log an email report for '],
  // "The meeting with Aoife went great, she wants to go ahead"
  [
    `^((?:the|my|our) (?:meeting|visit|demo|lunch|appointment)) (?:with|at|in) ([^,?]{3,40}?) (?=(?:went|was) (?:very |really |pretty |so )?(?:well|great|good|grand|fine|ok(?:ay)?|badly|bad|terrible|brilliant)\\b)([^?]+?)[\\s.!]*$`,
    'Log a visit report for $2, $1 $3',
  ],
  // "My two o'clock cancelled", "my next meeting is off"
  [
    `^((?:my|the|our) (?:${timeWords}|\\d{1,2}))(?: (?:has|have|is|was|just|got|been))* (?:cancell?ed(?: on me)?|off)[\\s.!]*$`,
    'Mark $1 meeting as canceled',
  ],
  [
    `^((?:my|the|our) (?:next |first |last )?${meeting}(?: with [^?,]{3,30}?)?)(?: (?:has|have|is|was|just|got|been))* (?:cancell?ed(?: on me)?|off)[\\s.!]*$`,
    'Mark $1 as canceled',
  ],
  // "Sinéad cancelled our two o'clock", "they cancelled the visit"
  ...[`(?!(?:${question}|i|we|they|he|she|it|please)\\b)([^?,]{3,40}?)`, '(they|he|she)'].map((who, index) => [
    `^${who}(?: (?:has|have|just|had to))* cancel(?:led|ed)? ((?:my|the|our)(?: next| first| last)?)(?=(?: (?:${timeWords}|\\d{1,2}))|(?: ${meeting}))( (?:${timeWords}|\\d{1,2}))?(?: ${meeting})?(?: on me| with (?:me|us))?[\\s.!]*$`,
    `Mark $2$3 meeting${index === 0 ? ' with $1' : ''} as canceled`,
  ]),
  // "Tomorrow I have to drop off samples at Clonmel Creamery"
  [
    `^((?:on )?(?:${dayWords})),? (?:i|we)(?:['’]ve)?(?: have| need| must| should|['’]ve got| got)(?: to)? (?=(?:${taskVerb}|drop|deliver|finish|update|prepare|review|draft|clean|wash|leave|return|post)\\b)([^?]+?)[\\s.!]*$`,
    'Remind me $1 to $2',
  ],
  // "Catch up with Aoife over lunch on Monday"
  [
    `^(?:(?:i|we)(?:['’]?(?:m|re)| am| are) )?(?:catch(?:ing)? up with|meet(?:ing)? up with|meet(?:ing)?(?: with)?|seeing|sit down with) ([^?,]{3,40}?) (?:over|for) (?:an? )?(lunch|breakfast|dinner|coffee) (?=(?:on |next )?(?:${dayWords}|next week))(?!.*\\?)`,
    'Create a $2 with $1 ',
  ],
  [
    `^(?:catch up|meet up|sit down) with ([^?,]{3,40}?) (?=(?:on |next )?(?:${dayWords}|next week))(?!.*\\?)`,
    'Create a meeting with $1 ',
  ],
  // "Drop him a line saying I'm outside"
  [`^(?:drop|send)(${person}| him| her| them) a line(?: saying| to say)?[\\s,:]+`, 'Text$1 saying '],
  // "I promised Siobhán Quirke samples by Wednesday", "Siobhán Quirke wants a call back tomorrow at ten"
  [
    `^i(?:['’]?ve)? promised (\\p{L}[\\p{L}’'-]* \\p{L}[\\p{L}’'-]*) (?!(?:i|to|that)\\b)([^?,]{3,40}?) (?:by|on|for|before) (?=(?:${dayWords}))`,
    'Remind me to send $1 $2 by ',
  ],
  [
    `^([^?,]{3,40}?) (?:wants|asked for|needs|is looking for) a (call|ring) ?back (?=(?:on |at )?(?:${dayWords}|${timeWords}))`,
    'Remind me to $2 $1 ',
  ],
  // "Text Una Barry and tell her the visit is off"
  ['^(text|e-?mail|message) ([^?,]{3,40}?),? and (?:tell|let) (?:him|her|them)(?: know)?(?: that)? ', '$1 $2 saying '],
  // "I have to be in Limerick at ten on Tuesday for a meeting with Gerard Hanley"
  [
    `^${obligation}be (?:in|at) ([^?,]{3,30}?) ((?:at|on) [^?]+?) for (an? (?:\\p{L}+ )?${meeting}) with ([^?,]{3,40}?)(?:[\\s,]+(?:please )?${toDiary}|[\\s.!]*$)`,
    'Create $3 with $4 $2 in $1',
  ],
  // "I am going to visit Fermoy Oysters on the 18th"
  [
    `^(?:i|we)(?:['’]?m| am|['’]?re| are|['’]ll| will)(?: going to| be)? (?:visit|visiting|see|seeing|meet|meeting) (?!(?:what|if|how|him|her|them|you|it)\\b)([^?,]{3,40}?) (?=(?:on |next )?(?:${dayWords})[^?,]{0,30}$)`,
    'Create a visit with $1 ',
  ],
  // "The email address of Eoin Gleeson has changed to …"
  [
    '^(?:the )?(mobile|phone|e-?mail)(?: number| address)? (?:of|for) ([^,?]{3,40}?) (?:has |was |is )?(?:now )?changed to (?=\\S)',
    'Change the $1 of $2 to ',
  ],
  // "Off sick tomorrow", "holidays from the 11th to the 15th"
  [
    `^(?:(?:i['’]?m|i am|i['’]ll be|book(?: me)?) )?(off(?: sick)?|(?:on )?holidays?|annual leave|on leave|day off) (?=(?:on )?(?:${dayWords})[\\s.!]*$)`,
    'Create an appointment called $1 at 9:00 for 8 hours ',
  ],
  [
    '^((?:on )?holidays?|annual leave|on leave|off) (?=from (?:the )?\\S+ (?:of )?(?:\\p{L}+ )?(?:to|until|till) )',
    'Create an appointment called $1 ',
  ],
  // "Keep the whole morning free for paperwork"
  ...Object.entries({ morning: 'from 9:00 to 12:00', afternoon: 'from 13:00 to 17:00', day: 'from 9:00 to 17:00' }).map(
    ([part, hours]) => [
      `^(?:block|keep|hold|leave|book)(?: out| off)? (?:the |my )?(?:(?:whole|entire|full|rest of the) )?(\\p{L}+day |tomorrow )?${part}((?: (?:on |of )?(?:${dayWords}))?)(?: free| clear| open)? for (?:the |my |some )?(\\p{L}[^?,]{2,40}?)[\\s.!]*$`,
      `Create an appointment called $3$2 $1${hours}`,
    ],
  ),
  // "Put two hours in the diary on Friday for reports"
  [
    `^(?:put|block|keep|hold|add|set|book|reserve|leave)(?: out| aside)? (${lengthWords}) (?:in (?:my |the )?(?:diary|calendar) )?((?:on )?(?:${dayWords})) for (?:the |my )?(\\p{L}[^?,]{2,40}?)[\\s.!]*$`,
    'Create an appointment called $3 $2 for $1',
  ],
  // "Remind Aoife tomorrow to send the drawings"
  [
    `^remind (?!me\\b|us\\b)(\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*)??) ((?:on )?(?:${dayWords})) (?=to \\p{L})`,
    'Remind me $2 to remind $1 ',
  ],
  // "Remind Helen Power that the meeting is on Monday", "ask Ronan if Friday at ten suits". "Remind me" is a task.
  [`^remind (?!me\\b|us\\b|every)(?=\\p{L})([^?,]{3,40}?) (?:that|to) (?=\\p{L}+ )`, 'Text $1 saying '],
  [`^remind (?!me\\b|us\\b|every)(?=\\p{L})([^?,]{3,40}?) about (?=\\p{L}+ )`, 'Text $1 about '],
  [`^ask(?! (?:me|us)\\b)(${recipient}| him| her| them) (?=(?:if|whether) \\p{L})`, 'Text$1 and ask '],
  // "It's a hot one"
  [
    "^(?:and |oh )*(?:it|that)(?:['’]?s| is) an? (?:really |very |pretty )?(hot|warm|cool|cold)(?: one| lead)[\\s.!]*$",
    'Make it $1',
  ],
  // "Give Caoimhe a shout"
  [
    `^give(${recipient}) an? (?:quick )?(?:ring|call|bell|shout|buzz|tinkle|phone call)(?: now| back| for me)*[\\s.!]*$`,
    'Call$1',
  ],
  // "Ask him to call me back", "text him to ring me back"
  [
    `^(?:ask|text|message)((?: him| her| them)|${recipient}) to (?=(?:call|ring|phone|text|e-?mail|send|bring|confirm|come|meet|wait|check|get back|let|give|have|leave|drop|open|sign)\\b)`,
    'Text$1 saying ',
  ],
  // "OK I called him, it's done"
  [
    "^(?:(?:ok(?:ay)?|and|right|grand)[\\s,]+)*(?:(?:i|we)(?:['’]ve)? (?:just )?(?:called|rang|did|phoned|emailed|texted|sent|finished) (?:him|her|them|it|that)[\\s,]+(?:so |and )?)?(?:it|that)(?:['’]?s| is) (?:done|sorted|finished)[\\s.!]*$",
    'Mark it as completed',
  ],
  // "Call the office of Bandon Mills"
  [
    '^(call|ring|phone) (?:the )?(?:office|landline|main number|reception|switchboard) (?:of|at|in|for) ([^?,]{3,50}?)[\\s.!]*$',
    '$1 $2 on the office number',
  ],
  // "Kerrigan Cold Storage is now a customer"
  [
    `^(?!(?:${question})\\b)([^?,]{3,60}?) (?:is|are) (?:now an?|an?(?= \\p{L}+ now)) (customer|prospect)(?: now)?[\\s.!]*$`,
    'Change the type of $1 to $2',
  ],
  // "Next week Wednesday visit to Mallow Dairies at 8:30"
  [
    `^((?:on )?(?:${dayWords}|next week \\p{L}+day)),? (?:an? )?((?:\\p{L}+ )?${meeting}) (?=(?:with|to|at) [^?]*(?:${timeWords}))([^?]+)$`,
    'Create a $2 $3 on $1',
  ],
  // "Ronan says yes, move the deal to won"
  ['^[^?,]{3,40}? (?:says|said) (?:yes|no|ok(?:ay)?)[,.]? (?=(?:move|mark|change|push|set|put|make) )', ''],
  // "Two visits tomorrow, Tralee Cider at 9 and Tralee Bakehouse at 11"
  [
    `^(?:two|2) (visit|meeting|appointment)s ((?:on )?(?:${dayWords})),? ([^?]+?) at (${timeWords}|\\S+) and ([^?]+?) at (\\S+)[\\s.!]*$`,
    'Create a $1 with $3 $2 at $4, another $1 with $5 at $6',
  ],
  // "Call report Eoin Gleeson on Tuesday, he wants a new price"
  [
    '^(?:log )?(?:an? |new )*(call|visit) reports? (?!(?:for|on|about|with|to|from|at|in|of|i|today|yesterday|this|last|please)\\b)(?=\\p{L}+ \\p{L}[^?]{6,}$)',
    'Log a $1 report for ',
  ],
  // "Reserve the fourteenth at 4 for Eoin Gleeson"
  [
    `^(?:reserve|book) (${spokenDay}(?:,? ${spokenTime})?|${spokenTime},? ${spokenDay}) for (?!an?\\b|\\d)(\\p{L}[^?,]{2,40}?)[\\s.!]*$`,
    'Create an appointment, $2 on $1',
  ],
  ["^note (?=(?:they|he|she|we)(?:['’]\\p{L}+)? \\p{L})", 'Add a note: '],
  [
    "^note (?!(?:to|for|on|that|about|down|in|at|from|with)\\b)(?=(?:[\\p{L}’'-]+ ){1,4}(?:is|are|has|have|wants?|needs?|will|said|says|can|only|closes?|prefers?)\\b)",
    'Note that ',
  ],
  // "Text it to me"
  ['^(?:text|e-?mail|message|send|forward) (?:it|that|this|them)(?: on| over)? to me[\\s.!]*$', 'show it'],
  ['^(?:text|e-?mail|send|forward) me (?=(?:his|her|their|the|its) )', 'show me '],
  // "Tell Sinéad"
  [`^(?:and )?tell(?! (?:me|us)(?!\\p{L}))(${person})[\\s.!]*$`, 'Text$1'],
  // "Tell him the quote is ready"
  ['^tell (him|her|them) to (?=\\p{L})', 'Text $1 saying '],
  ["^tell (him|her|them) (?:that )?(?=\\p{L}[\\p{L}’']* )", 'Text $1 that '],
  // "Two meetings tomorrow: Gerard at 9 and Ana at 11". Only the first one is created, and the answer mentions the
  // other.
  [
    `^(?:create |add |put in )?(?:two|three|2|3|a couple of) (?:new )?(task|reminder)s((?: (?:on |for )?(?:${dayWords}))?)\\s*[:–-]\\s*([^?]+?),? and (?=[^?]+$)`,
    'Create a $1$2 to $3, another $1 to ',
  ],
  [
    `^(?:create |add |book |schedule |put in )?(?:two|three|2|3|a couple of) (?:new )?(${meeting})s((?: (?:on |for )?(?:${dayWords}))?)\\s*[:–-]\\s*(?:with )?([^?]+?),? and (?:with )?(?=[^?]+$)`,
    'Create a $1$2 with $3, another $1 with ',
  ],
  // "Not him, the one in Killarney"
  ['^(?:no,? )?not (?:him|her|it|that(?: one)?|this one)[\\s,.;–-]+(?=\\S)', ''],
  // "Wrong number, it's 085 123 4567"
  [
    `^(?:(?:no|oh|sorry|actually|wait)[\\s,]+)*(?:(?:that['’]?s|that is|it['’]?s) )?(?:the |a )?wrong (?:mobile |phone )?number[\\s,.;–-]+(?:(?:it|that)(?:['’]?s| is| should be)|should be|make (?:it|that)) (?=[+\\d])`,
    'Change the mobile number to ',
  ],
  // After a call: "log it, he was busy"
  [
    '^log (?:it|that|this|(?:the|that|this) call)(?: please| now| then)*(?:\\s*[,.:;–-]\\s*|$| (?=(?:he|she|they|all|no|the|\\p{L}+ (?:is|are|was))\\b))',
    'Log a call with them, ',
  ],
  // "Put a note on it Ronan wants a discount", "add a note to the compressor deal Ronan wants a discount". All that
  // follows the record is the text.
  [
    `^(?:make|take|add|put|write|leave|create|drop|stick|pop) (?:an?|another) (?:quick |short )?note (?:on|for|to|about|in|against) ((?:him|her|them|it|there)(?: ${notedType})?|(?:this|that)(?: one| ${notedType})?|(?:the|my|our|(?:today|tomorrow|\\p{L}+day)['’]?s) (?:[^:,?]{2,60}? )?${notedType})(?: (?:that|saying))?[\\s,:;–-]+(?!(?:that|saying|in|at|with|for|of|from|to|on|about|please|thanks|tomorrow|today|yesterday|next|last|and|${notedType})(?!\\p{L}))(?=\\S)`,
    'Add a note for $1: ',
  ],
  // "Make a note on Gerard, he's away"
  ['^(?:make|take|add|put|write|leave) an? note (?:on|for|to|about) ([^:,?]{3,40}), (?=[^?]+$)', 'Add a note for $1: '],
  // "I rang Gerard back, tick that off"
  [
    `^(?:(?:i|we)(?:['’]?ve| have)? )?(?:just )?(?:rang|called|phoned|spoke (?:to|with)|talked to|e-?mailed)(${person})(?: back)?[\\s,.;–-]+(?:so |and |(?:can|could) you |please )*(?:tick|cross|check|strike) (?:that|it)(?: one)? off[\\s.!]*$`,
    'Mark the task for$1 as completed',
  ],
  // "I need to ring Gerard about the freezer, put it in for Monday"
  [
    `^(?:${obligation}|remind me to )?(?=${taskVerb} )([^?]{6,}?)[\\s,.;–-]+(?:so |and |(?:can|could) you |please )*(?:put|stick|pop|pencil) (?:it|that) (?:in|down) (?:for|on) ((?:${dayWords})(?:,? ${spokenTime})?)[\\s.!]*$`,
    'Remind me $2 to $1',
  ],
  // "Ring Gerard, remind me on Thursday"
  [
    `^(?:${obligation})?(?!(?:please|can|could|would|${question}|(?!${bookThing})(?:${creation}))\\b)(?<thing>.{4,}?)[\\s,.;–-]+(?:so |and |can you |please )*(?:remind me(?<moment> (?:on|at|in|by|later|tomorrow|today|next|this|${dayWords})\\b.*?)?|don['’]?t let me forget|(?:stick|put|add|throw|pop) (?:that|it) (?:on|in|to) (?:the|my) (?:list|tasks?|to-?dos?)|(?:put|write|jot|note) (?:that|it) down(?: for me)?)(?: about it| please| thanks| x+)*[\\s.!]*$`,
    'Remind me$<moment> to $<thing>',
  ],
  // "Call Eoin on Friday", "text Ronan on Monday that the quote is ready": nobody wants to do that now.
  [
    `^(?=(?:(?:${contactVerbs})${recipient}|(?:call|ring|phone) the(?: (?!(?:about|re|regarding|to|that|one)\\b)\\p{L}+){1,7}?|give${person} an? (?:call|ring|buzz|shout|bell)),? (?:on |by )?(?:${laterMoment})(?:[\\s,.!]*$|,? (?:at|about|re|regarding|to|that|saying)\\b))`,
    'Remind me to ',
  ],
  // "Ring Nuala about the service plan next Monday", but not "call her about the meeting on Friday"
  [
    `^(?=(?:call|ring|phone)${person} (?:about|re|regarding|to) [^?]+?(?<!\\b(?:${meeting}|call|review|survey|delivery|order|quote|one|for|from|since|until|till|of|before|after)s?(?: on| at)?) (?:on |by )?(?:${laterMoment})[\\s.!]*$)`,
    'Remind me to ',
  ],
  // "Call Gerard at 3"
  [
    `^(?=(?:${contactVerbs})${recipient},? (?:at|around|after|before|by) (?:${timeWords}|(?:half )?(?:\\d{1,2}(?:[.:]\\d\\d)?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve))(?:[\\s.!]*$| (?:to|about|re|regarding)\\b))`,
    'Remind me to ',
  ],
  // "I must send Gerard the drawings", "I have to ring the vet". "I need to ring Una" dials.
  [
    `^(?:i|we)(?:['’]?(?:ve|ll)| have| will)?(?: still| really| also)?(?: got)? (?:must|have to|(?<=ve )to|should|gotta|got to|(?<=have )to|need to(?! (?:call|ring|phone|text|e-?mail)\\b))(?: still| really| also| remember to)? (?=(?:${taskVerb}|update|finish|look (?:at|into)|draft|review) \\S)(?!book an?\\b)(?![^?]*\\?)`,
    'Remind me to ',
  ],
  // "Send Gerard the revised drawings"
  [
    `^(?=send${recipient} (?:the|an?|our|my|some|his|her|their) (?:\\p{L}+ )*(?:quote|offer|proposal|contract|invoice|brochure|catalogue?|samples?|price list|prices|drawings?|plans?|details|figures|report|agreement|spec(?:s|ification)?)(?: |[\\s.!]*$))(?![^?]*\\b(?:e-?mail|text|sms|message)\\b)`,
    'Remind me to ',
  ],
  // "Add to my list call the courier"
  [
    '^(?:add|put) (?:to|on|in) (?:my|the) (?:to-?do )?(?:list|tasks?|to-?dos?)[\\s,:;–-]+(?:to )?(?=\\p{L}+ \\S)',
    'Remind me to ',
  ],
  // "I need to get the drawings over to Kerrigan by Friday"
  [
    `^(?:(?:i|we)(?:['’]?(?:ve|ll)| have| will)?(?: got)? )?(?:need to|needs? 2|have to|must|gotta|got to|(?<=ve )to) (?!(?:see|know|find|look|check (?:if|what)|list|move|push|change|cancel|delete|edit|update|mark|reschedule|postpone|meet|visit|(?!${bookThing})(?:${creation}))\\b)(?=[^?]*\\b(?:${dayWords}|next (?:week|month))\\b)`,
    'Remind me to ',
  ],
  // "Book a room for ten people on Tuesday"
  [
    '^(?=book (?:an?|the) (?:\\p{L}+ )?(?:room|table|hotel|flight|taxi|car|van|train|ferry|course|truck|crane|forklift)s?\\b)(?![^?]* with )',
    'Remind me to ',
  ],
  // "Send revised quote is done"
  [
    `^(?!(?:it|this|that|everything|all|he|she|they|the|my|our|${question})(?!\\p{L}))((?:\\p{L}+ ){2,6}?)(?:is|are) (?:now |all )?(?:done|finished|completed?)(?: now| already)?((?:,? and \\p{L}[^?]+)?)[\\s.!]*$`,
    'Mark the $1task as completed$2',
  ],
  // "Send a quote to Tralee Cider". "Order them by amount" sorts a list.
  [
    `^(?!.* (?:task|to-?do|reminder)[\\s.!]*$)(?=(?:order|buy|pay|collect|chase(?: up)?|prepare) (?!it\\b|this\\b|that\\b|them\\b|these\\b|those\\b|me\\b|one\\b|by\\b|the list\\b)\\p{L}*\\d* ?\\p{L}|send (?:an?|the|another) (?:\\p{L}+ )?(?:quote|offer|proposal|contract|invoice|brochure|catalogue?|samples?|price list|drawings?) to )(?![^?]*\\b(?:e-?mail|text|sms|message)\\b)`,
    'Remind me to ',
  ],
  // "Order toner by Friday"
  [
    `^(?!send\\b.*\\b(?:e-?mail|text|sms|message)\\b|fix (?:up )?an? )(?=(?:order|buy|ask|send|pay|pick up|bring|fix|collect|prepare|chase|sort out|draft|review|renew|print|finish|write(?! down)|scan|follow up with) (?!it\\b|this\\b|that\\b|me\\b|one\\b)[^?]* (?:${dayWords}|next (?:week|month))\\b)(?!.*\\b(?:forward|back|earlier|later)\\b)`,
    'Remind me to ',
  ],
  // "Kerrigan compressor deal: stage is now negotiation"
  [
    `^([^:?,]{4,60} (?:deal|opportunity|lead|task))[:,] (?:the )?(stage|status|amount|value|priority|close date|due date) (?:is|=)(?: now)? (?=[^?]+$)`,
    'Change the $2 of $1 to ',
  ],
  // "Reduce the amount of the cold room to 39,500"
  [`^(?:reduce|lower|raise|increase|cut|drop) (?=[^?]+ to [€$£]?\\d)`, 'Change '],
  // "Reminder tomorrow: renew the licence"
  [
    `^(?:an? |new )*(task|to-?do|reminder) ((?:(?:on|for|by|due) )*(?:${dayWords})[^:?–-]{0,20}): (?=\\p{L})`,
    'Create a $1 $2: ',
  ],
  // "Task for next Wednesday - renew the licence"
  [`^(?:an? |new )*(task|to-?do|reminder)( (?:for|on|due|by) [^:?–-]{3,30}) [-–] (?=\\p{L})`, 'Create a $1$2: '],
  // "The second one, push it to Monday"
  [
    `^(?:and )?(the (?:[\\p{L}\\d’'-]+ ){1,3}one)[\\s,.;–-]+(?:so |and |then |please |(?:can|could|will|would) you )*(${plainVerbs}|move|push|mark|change|open|show|postpone|reschedule|cancel|delete) (?:it|that|him|her|them)\\b`,
    '$2 $1',
  ],
  // "Add Ciara to tomorrow's meeting" changes an appointment. The name is reported as not included.
  [
    `^(?:add|invite|bring|include)(?! (?:(?:an?|it|this|that)\\b|${lengthWords}))(${person}) (?:to|in|into) (?=(?:the|my|our|(?:${dayWords})(?:['’]s)?) (?:[\\p{L}-]+ ){0,2}(?:${meeting}|call|review|walk|survey))(.+?)[\\s.!]*$`,
    'Change $2 to add$1',
  ],
  // "Add 3 remote alarms to the heat recovery deal" isn't about a new deal.
  [
    "^(?:add|put)((?: (?!notes?\\b|comments?\\b|tasks?\\b|to-?dos?\\b|reminders?\\b|calls?\\b|visits?\\b|meetings?\\b|appointments?\\b|deals?\\b|leads?\\b|opportunit|euros?\\b|grand\\b|thousand\\b|per ?cent)[\\p{L}\\d’'-]+){1,6}?) (?:to|on|onto|in|into) ((?:the|my|our) (?:[\\p{L}\\d’',-]+ ){1,6}(?:deal|opportunity|lead))[\\s.!]*$",
    'Change $2 to add$1',
  ],
  // "Squeeze one in for Thursday": the type is missing.
  [`^(?:${addingVerbs}) (?:me )?one (?:in )?(?=(?:for|on|at|next|this)\\b)`, 'Create one '],
  // "I was at Ballymore with Tomasz log that he showed me the compressor"
  [
    `^(?=${pastVisit})([^?]{6,}?)[\\s,.;–-]+(?:and )?log that (?=\\p{L}+ \\p{L})([^?]+?)[\\s.!]*$`,
    '$1, $2, log a visit report',
  ],
  [`^(?=${pastCall})([^?]{6,}?)[\\s,.;–-]+(?:and )?log that (?=\\p{L}+ \\p{L})([^?]+?)[\\s.!]*$`, '$1, $2, log a call'],
  // "Log that I rang Gerard, he's away"
  [`^(?:log|record|note|write) (?:down )?that (?=${pastCall})([^?]+?)[\\s.!]*$`, '$1, log a call'],
  [`^(?:log|record|note|write) (?:down )?that (?=${pastVisit})([^?]+?)[\\s.!]*$`, '$1, log a visit report'],
  ['^(?:log|record|note) (?:down )?that ((?:i|we) (?:e-?mailed|sent) [^?]+?)[\\s.!]*$', '$1, log an email report'],
  // "Log that Tomasz showed me the old compressor", "log that Ronan wants a discount"
  [
    `^(?:log|record) (?:down )?that (?=[^?]*? (?:showed|gave|brought|met) (?:me|us)\\b)([^?]+?)[\\s.!]*$`,
    '$1, log a visit report',
  ],
  [`^(?:log|record) (?:down )?that (?=[^?]*? (?:rang|called|phoned|texted)\\b)([^?]+?)[\\s.!]*$`, '$1, log a call'],
  ['^(?:log|record) (?:down )?that (?=(?!(?:visit|meeting|call)\\b)\\p{L}+ \\p{L})', 'Note that '],
  // "Open a lead for Dingle Meats"
  [
    `^(?:(?:open|start)(?= (?:an?|another)\\b)|(?:i|we) need(?= an? (?:new|(?:\\p{L}+ )?(?:${meeting}|call) with)\\b)) (?=(?:an?|another) (?:new )?(?:${customerType}|(?:\\p{L}+ )?(?:${meeting}|call))\\b)`,
    'Create ',
  ],
  ["^don['’]?t let me forget (?=(?!to|about|that|on|at|by|in)\\p{L}+['’ ])", 'Remind me about '],
  ["^(?:be reminded|don['’]?t let me forget)(?= |$)", 'Remind me'],
  ['^remember me (?=.*\\bto )', 'Remind me '],
  ['^remind me of (?=\\S)', 'Remind me about '],
  ['^(?:remember|bear in mind|keep in mind|(?:jot|write|put) down) that ', 'Note that '],
  // "They need a cold room for 20000"
  [
    `^(?:they|he|she)(?:['’]d| would)? (?:needs?|wants?|like|(?:are|is) (?:looking for|after)) ((?:an?|some|the|\\d+|${countWords}) [^?,]{3,40}?),? (?:for|at|worth|budget) (?:about |around |roughly )?((?:${amountWords}|\\d{4,}|\\d{1,3}[.,]\\d{3})(?: euros?)?)[\\s.!]*$`,
    'Create a new deal there, $1, $2',
  ],
  // "Make Tralee Cider a customer"
  [
    '^(?:make|mark|turn|set) (?!(?:me|us|it|this|that|him|her|them|an?)\\b)([^?,]{3,50}?) (?:in)?(?:to |as )?an? (customer|prospect)[\\s.!]*$',
    'Change the type of $1 to $2',
  ],
  // "Update Ballymore Creamery phone 022 55555"
  [
    `^(?:update|change|set) (?!the\\b)([^?,:]{3,50}?)(?:['’]?s)? (mobile|phone|e-?mail)(?: number| address)?,? (?:it['’]?s |to |is )?(?=\\S+@\\S+$|[+\\d(][\\d\\s()-]{5,}[\\s.!]*$)`,
    'Change the $2 of $1 to ',
  ],
  // "Probability 40 percent"
  [
    '^(?:and |the |win )*(?:probability|chance)(?: is| of| to)* (\\d{1,3}) ?(?:%|percent|per cent)[\\s.!]*$',
    'Change the win probability to $1%',
  ],
  // "Add one ice machine for 12k"
  [
    `^(?:and )?(?:add|create|make|put in) (?:one|another)(?: one)?,? (?!(?:called|named|for|with|on|at|there|to|in|of|like|more|about)\\b)(\\p{L}[^?,]{2,40}?),? (?:for |at |worth )?(${amountWords})[\\s.!]*$`,
    'Add one called $1 for $2',
  ],
  // "And call the office"
  [
    '^(?:and )?(call|ring|phone) (?:the|their|his|her) (?:office|landline|main number|reception|switchboard)[\\s.!]*$',
    '$1 them on the office number',
  ],
  // "Another one, heat pump 15k"
  [
    `^(?:and )?another one,? (?!(?:for|with|on|at|there|to|in|like)\\b)(\\p{L}[^?,]{2,40}?),? (?:for |at )?(${amountWords})[\\s.!]*$`,
    'Add another called $1 for $2',
  ],
  // "We won it!"
  [
    "^(?:(?:yes|yay|great|good news|well|bad news)[\\s,.!:]+)*(?:i|we)(?:['’]ve| have)?(?: just| finally)? (won|lost|finished|completed|done) (it|this|that|the (?:.{3,} )?(?:deal|opportunity|task))[\\s.!]*$",
    'Mark $2 as $1',
  ],
  // "Make tomorrow's visit half an hour longer"
  [
    `^(?:make|add) (?!an?\\b|another\\b|it\\b|this\\b|that\\b|one\\b)(.{3,}?) (?:by )?(${lengthWords}) (longer|shorter|later|earlier)[\\s.!]*$`,
    'Move $1 by $2 $3',
  ],
  [`^add (${lengthWords}) to (.{3,}?)[\\s.!]*$`, 'Move $2 by $1 longer'],
  // "Make the budget 70k", "mark it cool"
  [
    '^(?:make|put|set) (?:the|its) (amount|value|revenue|budget|price|stage|status|priority|rank|close date|closing date|due date) (?!of\\b|for\\b)(?:(?:up|down|out|back) )?(?:to |at |on )?(?=[^?]+$)',
    'Change the $1 to ',
  ],
  [
    '^mark (it|this|that) (?=(?:hot|warm|cool|cold|(?:un)?qualified|urgent|(?:high|medium|normal|low|top) priority)[\\s.!]*$)',
    'Make $1 ',
  ],
  // "Mark it done", "complete the second one"
  ['^mark (it|this|that|the .{3,}?)(?<! as) (done|finished|completed?|won|lost)[\\s.!]*$', 'Mark $1 as $2'],
  [
    '^(?:complete|finish|do) (it|this|that|the (?:[\\p{L}\\d]+ )?(?:one|task|to-?do)|the (?:first|second|third|last))[\\s.!]*$',
    'Mark $1 as completed',
  ],
  // "Done with the second one"
  ["^(?:(?:i['’]?m|all) )?(?:done|finished) with (it|this|that|the [^?,]{3,40}?)[\\s.!]*$", 'Mark $1 as completed'],
  // "Oops, that's not done yet"
  [
    `^(?:(?:oops|oh|no|wait|sorry|actually|hang on)[\\s,.!]+)*(?:it|that)(?:['’]s not| is not| isn['’]?t|['’]s isn['’]?t) (?:done|finished|completed?)(?: yet| actually)?[\\s.!]*$`,
    'Mark it as not started',
  ],
  // "The first one is done"
  [
    "^((?:this|that)(?: one)?|it|(?:first|second|third|fourth|fifth|last) one|the (?:[\\p{L}’'-]+ ){1,6}?(?:one|task|deal|opportunity))(?:['’]s| is)(?: now| all| already)? (done|finished|completed?|won|lost)[\\s.!]*$",
    'Mark $1 as $2',
  ],
  // "Cancel my 2 o'clock"
  [
    `^(?:cancel|call off|scrap) ((?:my|the|our|(?:today|tomorrow|\\p{L}+day)['’]?s) (?:${timeWords}|\\d{1,2})(?: (?:on |for )?(?:${dayWords}))?)(?: one)?((?:,.*)?)[\\s.!]*$`,
    'Mark $1 meeting as canceled$2',
  ],
  // "Gerard has a new mobile, 086 …", "new number for Gerard 086 …", "he changed his mobile to 086 …"
  [
    `^(?:he|she|they)${hasNew} (?:mobile|phone)?(?: ?number)?[\\s,:;–-]+(?:it['’]s )?${beforeNumber}`,
    'Change their mobile number to ',
  ],
  [
    `^([^,?]{3,40}?)${hasNew} (?:mobile|phone)?(?: ?number)?[\\s,:;–-]+(?:it['’]s )?${beforeNumber}`,
    'Change the mobile of $1 to ',
  ],
  [`^([^,?]{3,40}?)${hasNew} e-?mail(?: address)?[\\s,:;–-]+(?:it['’]s )?(?=\\S+@\\S+$)`, 'Change the email of $1 to '],
  [
    `^(?:the )?new (?:mobile|phone)?(?: ?number)? (?:for|of) ([^,?\\d]{3,40}?)(?: is)?[\\s,:;–-]+${beforeNumber}`,
    'Change the mobile of $1 to ',
  ],
  [
    `^(?:the )?new e-?mail(?: address)? (?:for|of) ([^,?\\d]{3,40}?)(?: is)?[\\s,:;–-]+(?=\\S+@\\S+$)`,
    'Change the email of $1 to ',
  ],
  [
    `^([^,?]{2,40}?)(?: has| have|['’]s)? changed (?:his|her|their) (mobile|phone|e-?mail)(?: number| address)? to `,
    'Change the $2 of $1 to ',
  ],
  // "Cancel tomorrow's visit, he's sick"
  [
    `^cancel (?!an?\\b)(?=[^?]*\\b(?:${meeting}|team call|review|survey|site walk|talk|task|to-?do|one)s?\\b)([^?,]+?)((?:,.*)?)[\\s.!]*$`,
    'Mark $1 as canceled$2',
  ],
  [`^reminder (?=[^,]*(?:${dayWords}))([^,]{3,40}), (?=\\p{L})`, 'Remind me $1 to '],
  // "Remind me on Friday that I must send the offer"
  [`^(remind me\\b[^:]{0,40}?),? that i (?:(?:must|have to|need to|should|will) |(?=${taskVerb}\\b))`, '$1 to '],
  ['^note (?:down )?that (?:i|we) (?:have to|need to|must|should) ', 'Remind me to '],
  // "I had tea with Hugh, write that up as a visit"
  [
    `^(?!(?:${question})\\b)(.{4,}?)[\\s,.;–-]+(?:so |and |(?:can|could|will|would) you |please )*(?:write|put|log|note|enter|record) (?:that|it|this)(?: up| down| in)? as an? (visit|call)(?: report)?(?: please| thanks)*[\\s.!?]*$`,
    '$1, log a $2 report',
  ],
  [
    `^(?!(?:${question})\\b)(.{4,}?)[\\s,.;–-]+(?:so |and |please )*(?:put|add|log|enter) (?:him|her|them|it|that)(?: in| down)? as an? (?:new )?(${customerType})[\\s.!]*$`,
    'Create a new $2, $1',
  ],
  // "I think we may have a new lead"
  [
    `^(?:i (?:think|believe|reckon|guess) )?(?:we|i|there)(?:['’]?(?:ve|s|ll)| may| might| could| will| is| have| be| got| just)+ (?=(?:an? new|(?<=\\b(?:may|might|could)\\b.* )an?) ${customerType}\\b)`,
    'Create ',
  ],
  [
    `^(?!(?:${question}|${creation})\\b)(.{4,}?), (?:so |and |please )*(?:make|write|do) (?:an? |the )?(visit|call) report[\\s.!]*$`,
    '$1, log a $2 report',
  ],
  [
    `^there(?:['’]s| is) an? (?:new )?(lead|deal|opportunity) (.*?),? (?:so |and |please )*(?:log|add|enter|save|create) (?:it|that)(?: in| down)?[\\s.!]*$`,
    'Create a new $1 $2',
  ],
  // "I'm seeing Tomasz on the 6th, put it in the diary"
  [
    `^(?:(?:i|we)(?:['’]?m| am|['’]?re| are|['’]ll| will)(?: be)? (?:going to )?(?:see|seeing|meet|meeting|visit|visiting) )(.{4,}?)[\\s,.;–-]+${toDiary}`,
    'Create a visit with $1',
  ],
  // "Marta is coming to see me on Monday at ten, put it in the diary"
  [
    `^(?:i(?:['’]?m| am)? go(?:ing)? to )?(\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*){0,3}?)(?: is coming(?: over| in| to see me)*)?( (?:on |this |next )?(?:${dayWords}).*?)[\\s,.;–-]+(?:so |and |(?:can|could|will|would) you |please )*(?:mark|put|write|enter|note)(?: it| that)?(?: down)? in (?:my |the )?(?:book|diary|calendar)[\\s.!?]*$`,
    'Create a visit with $1$2',
  ],
  // "Put Tuesday at nine in the diary for the dentist"
  [
    `^(?:put|stick|pop|enter|write|add|block)(?: out)? ((?:${dayWords})(?:,? (?:at )?(?:${timeWords}|\\d{1,2}|one|eleven|twelve|${countWords}))?) (?:in|into|on|to) (?:my |the )?(?:diary|calendar) for (?:the |an? |my )?(\\p{L}[^?,]{2,40}?)[\\s.!]*$`,
    'Create an appointment called $2 on $1',
  ],
  // "Add dentist on Tuesday at nine"
  [
    `^(?:add|put in|put) (?!(?:an?|the|my|it|that|this|one|another|in|down|to)\\b)(?=(?:(?!in\\b|down\\b)\\p{L}+ ){1,3}(?:on |for )?(?:${dayWords}),? (?:at )?(?:${timeWords}|\\d{1,2}|one|eleven|twelve|${countWords})[\\s.!]*$)`,
    'Create an appointment, ',
  ],
  // "Put lunch with Helen on Thursday at one in my calendar"
  [
    '^(?:put|stick|pop|enter|write|add) (?!(?:it|this|that)\\b)(.{4,}?) (?:in|into|on|to) (?:my |the )?(?:diary|calendar)\\b',
    'Create an appointment, $1',
  ],
  [`^(?!(?:${question})\\b)(.{6,}?)[\\s,.;–-]+${toDiary}`, 'Create an appointment, $1'],
  // "I met Eoin yesterday, log it"
  [
    `^(?=${pastVisit})([^?]{6,}?)[\\s,.;–-]+(?:so |and |(?:can|could|will|would) you |please )*log (?:it|that|this)(?: for me)?(?: please| thanks)*[\\s.!?]*$`,
    '$1, log a visit report',
  ],
  // "Was talking to Pat Buckley, she's happy, log it"
  [
    `^(?=${pastCall})([^?]{6,}?)[\\s,.;–-]+(?:so |and |(?:can|could|will|would) you |please )*log (?:it|that|this)(?: for me)?(?: please| thanks)*[\\s.!?]*$`,
    '$1, log a call',
  ],
  // "Left Gerard a voicemail, log it"
  [
    `^(?!(?:${question}|${creation})\\b)(.{6,}?)[\\s,.;–-]+(?:so |and |(?:can|could|will|would) you |please )*log (?:it|that|this)(?: for me)?(?: please| thanks)*[\\s.!?]*$`,
    '$1, log a call',
  ],
  // "Visit report for Aoife: all good"
  [
    '^(?:log )?(?:an? )?(call|visit) report ((?:for|on|about|with|to|from|at) [^:,?]+): (?=[^?]+$)',
    'Log a $1 report $2, ',
  ],
  // "Visit report for Aoife, the compressor is noisy"
  ['^(?:an? )?(call|visit) report (?=(?:for|on|about|with|to|from|at) [^,:?]+[,:]\\s[^?]+$)', 'Log a $1 report '],
  // "The close date of the cold room is the 15th"
  [
    '^(?:the )?(amount|value|revenue|stage|status|priority|close date|closing date|due date) (of|for) ([^,?]{3,60}?) is (?:now )?(?=[^?]+$)',
    'Change the $1 $2 $3 to ',
  ],
  // "I met Tomasz this morning at ten"
  [
    `^${pastVisit}(?=\\p{L})[^?,]{3,40}? (?:this (?:morning|afternoon)|today|yesterday|at (?:${timeWords}))[^?,]{0,30}$`,
    '$&, log a visit report',
  ],
  // "I talked to Seamus yesterday about the mixer"
  [
    `^(?=(?:i|we|just)\\b)${pastCall}(?=\\p{L})[^?,]{3,40}? (?:this (?:morning|afternoon)|today|yesterday)[^?,]{0,40}$`,
    '$&, log a call',
  ],
  // "Just off the phone with Ana, she wants a new price"
  [`^${pastVisit}${remark}`, '$&, log a visit report'],
  [`^${pastCall}${remark}`, '$&, log a call'],
  [
    `^${incomingCall}(?:[^?,]{0,40}${learned}|(?: earlier| just now| (?:${dayWords})| while i was [\\p{L} ]{2,20})?(?: (?:about|looking for) [^?,]{3,60}?)?[\\s.!]*$)`,
    '$&, log a call',
  ],
  // "Add to tomorrow's visit: bring the meter"
  ['^add to (?!(?:my|the) (?:list|tasks?|to-?dos?|diary|calendar)\\b)(?=[^:]{3,50}: )', 'Add a note for '],
  // "Add 'check seals' to tomorrow's visit notes"
  [
    "^(?:add|put|write) ['‘“\"]?(?!an?\\b)([^?]+?)['’”\"]? (?:to|in|into|on) (?:the notes? (?:of|for) )?(?!(?:my|the) notes?\\b)([^?]{4,60}?)(?:['’]s)? notes?[\\s.!]*$",
    'Add a note for $2: $1',
  ],
  ['^note to self[\\s,:;–-]+', 'Add a note: '],
  // "Log a call to Gerard: he'll sign"
  [`^log (?:an? )?call (?!report)(?:(?:to|for|with|from) )?([^,:]{3,60}?)(?:: | [–-] )`, 'Log a call with $1, '],
  // "Log a visit to Kinsale Poultry"
  ['^log (an?) (?:visit|meeting) (?:to|at|in) (?![^,.;:]*\\b(?:tomorrow|next)\\b)', 'Log $1 visit report for '],
  // "Log a visit with Seamus yesterday at 10"
  [
    '^log (an?) ((?:\\p{L}+ )?)(?:visit|meeting|lunch|breakfast|dinner|coffee|demo)\\b(?! report)(?![^,.;:]*\\b(?:tomorrow|next)\\b)',
    'Log $1 $2visit report',
  ],
  // "Meeting with Una on Friday all day"
  [`^(?:an? )?(?=(?:\\p{L}+ )?${meeting} [^?]* (?:all day|the (?:whole|full) day)[\\s.!]*$)`, 'Create a '],
  // "Extend the deadline for the compressor quote to Monday"
  [
    '^(?:extend|move|push|change|shift)(?: out| back)? the deadline (?:for|of|on) ([^?]+?) (?:to|until|till) (?=[^?]+$)',
    'Change the due date of $1 to ',
  ],
  // "Diarize a meeting with Ana on Monday"
  [
    `^(?!(?:${question}|show|find|list|log|cancel|delete|remove|move|change|postpone|reschedule|push|missed|had|got|any|after|before|like|edit|update|open)\\b)\\p{L}+ (?=an? (?:\\p{L}+ )?${meeting}\\b.*(?:${dayWords}))(?!.*\\?)`,
    'Create ',
  ],
  ['^(?:an? |new )*(lead|deal|opportunity|contact) (?=(?:from|at|for|in) [^:?]+: )', 'Create a new $1 '],
  // "For Nuala Walsh, write down that …"
  [`^(?:for|on|about) (.{3,40}?),? (?:please )?(?:write|note|jot|put)(?: down)? that `, 'Add a note for $1: '],
  // "It's for two hours"
  [
    `^(?:it['’]?s|it is|it will be|it['’]ll be|it takes|it lasts|it['’]ll take) (?=(?:for )?(?:${lengthWords})[\\s.!]*$)(?:for )?`,
    'Make it ',
  ],
  [
    `^(?:(?:i|we)(?:['’]ll| will) )?(?:do|send|finish) (it|this|that|the (?:[\\p{L}\\d’'-]+ ){1,3}one) (?:on )?(?=(?:${dayWords}|next (?:week|month))(?!\\p{L}))`,
    'Move $1 to ',
  ],
  // "Leave the first one till Monday", "it can wait until next week"
  [
    `^(?:leave|keep) (it|this|that|them|the (?:[\\p{L}\\d’'-]+ ){1,5}(?:one|task|meeting|visit|call)) (?:until|till|for) (?=(?:${dayWords}|next (?:week|month))(?!\\p{L}))`,
    'Move $1 to ',
  ],
  [
    `^(?:can )?(it|this|that|they|the (?:[\\p{L}\\d’'-]+ ){1,3}one)(?: can)? wait (?:until|till) (?=(?:${dayWords}|next (?:week|month))(?!\\p{L}))`,
    'Move $1 to ',
  ],
  // "I made a mistake, the mobile number of Helen Power is 087 555 1234", "Helen's new email is …"
  [
    `^(?:[^,?]{3,40}, )?(?:the )?(mobile|phone|e-?mail)(?: number| address)? (of|for) ([^,?]{3,60}?) is (?:now )?(?=\\S*[\\d@])`,
    'Change the $1 $2 $3 to ',
  ],
  [
    `^(?:[^,?]{3,40}, )?(?!(?:and |also )*(?:the|his|her|their|its|my|new|this)(?: new)? (?:mobile|phone|e-?mail))([^,?]{3,40}?)(?: new)? (mobile|phone|e-?mail)(?: number| address)? is (?:now )?(?=\\S*[\\d@])`,
    'Change $1 $2 to ',
  ],
  // "It's hot now", "she's the finance manager now"
  [
    `^(?:it|that|he|she)(?:['’]?s| is) (?!an? )(?:now )?(?:the )?(?!${amountWords})([\\p{L} ]{3,30}?) now(?=[\\s.!,]|$)(?!.*\\?)`,
    'Make it $1',
  ],
  // "They want a discount, so it's now 95,000"
  [
    `^(?:.*\\b)?(?:it|that)(?:['’]s| is) (?:now )?(?:at )?((?:${amountWords}|\\d{1,3}(?:[.,]\\d{3})+)(?: ?(?:euros?|quid))?)(?: now)?[\\s.!]*$`,
    'Change the amount to $1',
  ],
  // "I've a meeting with Eoin on Monday"
  [
    `^(?:i|we)(?:['’]?ve| have)?(?: got)? (?=(?:an?|another) (?:\\p{L}+ )?${meeting}\\b)(?=.*(?:${dayWords}))(?!.*(?:\\?|\\b(?:remind|call|text|email|move|cancel|change|${question})\\b))`,
    'Create ',
  ],
  // "Tell Marta I'm outside", "tell Aoife Brennan the quote is on its way"
  [
    `^tell(?! (?:me|us|every(?:one|body)|them all)\\b)(${recipient}) (?:that )?(?=(?:i|we|he|she|they|it|there|the|our|my|his|her|their|your|an?|no|yes|thanks)(?:['’]|(?!\\p{L})))`,
    'Text$1 that ',
  ],
  [`^tell(?! (?:me|us|every(?:one|body))\\b)(${recipient}) to (?=\\p{L}+ )`, 'Text$1 saying '],
  // "Next week I have a visit with Una on Wednesday"
  [
    `^((?:on |next )?(?:${dayWords}|next week|the week after next)),? (?:i|we)(?:['’]?ve| have)(?: got)? (?=(?:an?|another) (?:\\p{L}+ )?${meeting}\\b)([^?]+?)[\\s.!]*$`,
    'Create $2 $1',
  ],
  // "A meeting with Nuala Hayes, 12 January"
  [`^(?=an? (?:\\p{L}+ )?${meeting} with\\b.*(?:${dayWords}))(?!.*\\?)`, 'Create '],
  // "Call w/ Declan Flynn on Friday at 9"
  ['^(?:an? )?(?:phone )?call with/? (?!.*\\?)', 'Create a call with '],
  // "Stick me down for a coffee with Pat on Thursday at 4"
  [`^(?:stick|pop|slot|squeeze|fit|put|pencil) me (?:in|down) for (?=an? )`, 'Create '],
  // "Put in Pat Buckley at ten"
  [
    `^(?:stick|pop|slot|squeeze|fit|put|pencil) in(?! (?:an?|the|my)\\b)(${person}) (?=(?:at|for|on) (?:\\d|one\\b|eleven|twelve|${countWords}|${dayWords}|${timeWords})|${dayWords})`,
    'Create an appointment,$1 ',
  ],
  // "And let Eoin know"
  [`^(?:(?:and|please|(?:can|could) you) )*let(?! (?:me|us)\\b)(${person}) know[\\s.!]*$`, 'Text$1'],
  // "Stick Gerard in for 3 on Thursday"
  [`^(?:stick|pop|slot|squeeze|fit|put)(${person}) (?:in|down) (?:for|at) (?=\\d)`, 'Create an appointment,$1 at '],
  // "Put prepare my numbers in for Friday at two"
  [
    `^(?:stick|pop|slot|squeeze|fit|put) (?=[^,?]* (?:my|the|our|some|up|for|to|out) )(?!(?:an?|the|my|our) (?:\\p{L}+ )?${meeting}\\b)([^,?]{3,60}?) (?:in|down) (?:for |on )?(?=${dayWords})`,
    'Create an appointment called $1 on ',
  ],
  [
    `^(?:stick|pop|slot|squeeze|fit|put)(${person}) (?:in|down) (?:for |on )?(?=${dayWords})`,
    'Create an appointment,$1 on ',
  ],
  // "Meeting tomorrow with Una Power from 2 to 3"
  [
    `^(?:an? )?((?:\\p{L}+ )?${meeting}) (${spokenDay}),? (with [^?,]{3,40}?) (?=(?:from|at|around) \\S+(?: (?:to|until|till) \\S+)?(?: ?[ap]m)?[\\s.!]*$)`,
    'Create a $1 $3 $2 ',
  ],
  // "Tomorrow 10 Gerard Hanley site visit"
  [
    `^(${spokenDay},? ${spokenTime}),? (?!an?\\b)(\\p{L}[\\p{L}’'-]+(?: \\p{L}[\\p{L}’'-]+){0,2}?) ((?:site |sales )?(?:visit|meeting|call|lunch|demo))[\\s.!]*$`,
    'Create a $3 with $2 $1',
  ],
  // "The 12th at 10 coffee with Gerard"
  [
    `^(the \\d{1,2}(?:st|nd|rd|th),? (?:${timeWords}|\\d{1,2})),? (?:an? )?((?:\\p{L}+ )?(?:${meeting}|call)) (?=(?:with|at|to) )([^?]+)$`,
    'Create a $2 $3 on $1',
  ],
  // "Tomorrow at 10 coffee with Gerard"
  [
    `^(${spokenDay},? ${spokenTime}),? (?:an? )?((?:\\p{L}+ )?(?:${meeting}|call)) (?=(?:with|at|to) )([^?]+)$`,
    'Create a $2 $3 $1',
  ],
  // "Call over to Kinsale Poultry on Tuesday at 10", "I'll drop in to Kinsale Poultry on Tuesday at 10"
  [
    `^(?:(?:i|we)(?:['’]?(?:ll|m|re)| will| am| are)(?: be)? )?(?:call|dropp?|popp?|go|swing)(?:ing)? (?:over|in|out|round|around|down|up|by)(?: to| and see| into| at| with| on)? (?!to )${hasTime}`,
    'Create a visit to ',
  ],
  // "Running late, let Marta know"
  [
    `^(?:(?:can|could|will|would) you |please )*let(?! (?:me|us)\\b)(${person}) know,? (?:that )?(?=\\p{L})`,
    'Text$1 that ',
  ],
  [
    `^(?!(?:${question}|${plainVerbs}|move|push|postpone|reschedule|cancel|change|delay|bring|mark|shift)\\b)([^?]{4,}?)[\\s,.;–-]+(?:(?:so|and|please|can you|could you) )*let(?! (?:me|us)\\b)(${person}) know[\\s.!]*$`,
    'Text$2 that $1',
  ],
  // Only amounts are read with their unit, as in "125k".
  ['^(change|update|set) the budget (?=(?:of|for) )', '$1 the amount '],
  // "Save Jim Dolan as a contact"
  [
    '^(?:set up|save|put|enter|register|stick)(?: in)? (?=[^?]+ as an? (?:new )?(?:contact|customer|prospect|client|account)\\b)',
    'Add ',
  ],
  ['^(?:record|enter|save|take|write) (?:the following|this) note ', 'Add a note '],
  ['^(?:take|write|jot)(?: down)? an? (?:quick )?note[\\s.!]*$', 'Add a note'],
  ['^(?:take|leave|drop|jot)(?: down)? an? (?:quick |short )?note (?=(?:for|on|about|to|that)\\b|:)', 'Add a note '],
  [`^(?:register|record|enter) (?=an? (?:new )?${customerType}\\b)`, 'Create '],
  ['^contact\\s*[:,]\\s*(?=\\S)', 'Create a new contact '],
  // "Block out an hour for emails tomorrow morning"
  [
    `^(?:block|keep|hold)(?: out| off)? (${lengthWords}) for (?!an?\\b|\\d)(\\p{L}[^?,]{2,40}?) (?=(?:on |next )?(?:${dayWords}))`,
    'Create an appointment called $2 for $1 ',
  ],
  // "Put in a haircut tomorrow at six", "put me in for the dentist at four"
  [
    `^(?:put|stick|pop|slot|squeeze|pencil|add|enter)(?: me)?(?: in| down)?(?: for)? (?!(?:it|this|that|them|him|her|one|another|to|on|in)\\b)(?![^?]*\\b(?:${recordType})s?\\b)${hasTime}(?:an? )?(?=\\p{L})`,
    'Create an appointment, ',
  ],
  // "Dentist at four", "training in Limerick on the 12th"
  [
    `^(?=(?:(?:the|my|an?) )?(?:\\p{L}+ ){0,2}(?:${privateEvents})\\b[^?]*(?:${isolate(timeWords)}|${isolate(dayWords)})[^?]*$)(?!(?:${question}|${creation}|any|show|find|list|my next|next|move|push|cancel|change)\\b)`,
    'Create an appointment, ',
  ],
  // "Put the ice order on my list"
  [
    '^(?:add|put|stick|throw|pop) (?!(?:an?|the|another|in|down|it|this|that)\\b)(.{3,}?) (?:to|on|onto|in) (?:my|the) (?:to-?do )?list(?:,? please)?[\\s.!]*$',
    'Add $1 to my tasks',
  ],
  // "Pop in a task for today - order ice"
  [
    `^(?:${addingVerbs})(?: me)?(?: in| up| out| down| on)? (an? (?:task|to-?do|reminder)\\b[^:]{0,30}?) [-–] `,
    'Create $1: ',
  ],
  [
    `^(?:${addingVerbs})(?: me)?(?: in| up| out| down| on)? (?=(?:an?|another) (?:[\\p{L}-]+ ){0,2}(?:${meeting}|task|to-?do|reminder|note|call)\\b)`,
    'Create ',
  ],
  ['^(?:an? )?job (?=for [^:]{2,30}:)', 'Create a task '],
  ['^(?=task, [^:]{2,50}:)', 'Create a '],
  [
    `^(?:an? |new )*(?:task|to-?do|job)(?:\\s*[:–-]\\s*|\\s+)(?=${taskVerb}\\b|(?!(?:for|on|in|at|with|about|from|of|by|is|due|to|and)\\b)\\p{L}+ (?:the|an?|my|our|up|out)\\b)`,
    'Create a task to ',
  ],
  // "Appointment: Liam Nolan on Thursday", "lunch with Ana on Friday at one"
  [
    `^(?:an? |new )*(${meeting})(?:\\s*[:–-]\\s*|\\s+${hasTime})(?:(?:with|w)\\s+)?(?!(?:with|at|to|for|on|about|in|from|by|and|is|the|next|last|this|report|\\d|${dayWords})(?![\\p{L}\\p{N}]))(?=\\p{L})`,
    'Create a $1 with ',
  ],
  [`^(?=${meeting}\\s+\\d)${hasTime}`, 'Create a '],
  [
    `^(?:i|we)(?:['’]?m| am|['’]?re| are|['’]ll| will)(?: be)?(?: going to| gonna|(?<=ll|will|be)) (?:see|visit|meet)(?:ing)? ${hasTime}(?=\\p{L})`,
    'Create a visit with ',
  ],
  [`^(?:i|we)(?:['’]ll| will) be (?:over |out |down |up )?(?:at|in|with) ${hasTime}(?=\\p{L})`, 'Create a visit to '],
  [`^(?:seeing|visiting) ${hasTime}(?=\\p{L})`, 'Create a visit with '],
  ['^(?:make|set|arrange) (?:me )?an? date with ', 'Create a meeting with '],
  [
    '^(?:enter|put|write|pencil|note)(?: this| it)? (?:in|into) (?:my|the) (?:diary|calendar)\\s*[:,]?\\s*',
    'Create an appointment, ',
  ],
  ['^(?:jot|write|note|take) (?:this|that|it) down\\s*[:,]\\s*', 'Add a note: '],
  ['^note (?=(?!for\\b|to\\b|on\\b|that\\b|down\\b)[^:]{2,50}:)', 'Add a note for '],
  ['^(?:connect me (?:with|to)|put me (?:through |on )?to|telephone|get hold of) ', 'Call '],
  [`^(?:shoot|drop|ping)(${person}) an? (?:quick |short )?(text|message|sms|e-?mail|mail)\\b`, 'Send$1 a $2'],
  ['^(?:message|msg|whatsapp) (?=\\p{L})', 'Text '],
  [
    `^send ((?:the|an?|our|my|his|her|their) [^?,]+?) to(${recipient}) (?:by|via|in an) e-?mail[\\s.!]*$`,
    'Email$2 about $1',
  ],
  // "Send Aoife the site drawings by email"
  [
    `^send(${recipient}) ((?:the|an?|our|my|his|her|their) [^?,]+?) (?:by|via|in an) e-?mail[\\s.!]*$`,
    'Email$1 about $2',
  ],
  // "The Brennan meeting, make it an hour longer", "and the revised quote push that to Monday"
  [
    '^(?:and |so |then )*((?:the|my|our) [^,:?]{3,40}?),? (?:(?:can|could) (?:you|we) |please )*(make|move|push) (?:it|that) ',
    '$2 $1 ',
  ],
  // "And it's at their office in Fermoy", "the location is the canteen"
  [
    `^(?:and |oh |also |so )*(?:(?:it|that)(?:['’]s| is|['’]ll be| will be) (?:at|in) (?=(?:the|their|our|my|his|her) (?!morning|afternoon|evening|weekend|end|start|beginning|middle|same|diary|calendar|list|moment|bag|post|${meeting.slice(3, -1)}))|we['’]re meeting (?:at|in) (?=(?:the|their|our|my|his|her) )|(?:the |its )?(?:location|place|venue)(?:['’]s| is| will be) )(?=[^?]+$)`,
    'Change the location to ',
  ],
  // "I won't make it to the meeting with Sinead today, move it to Monday"
  [`^${missedMeeting}(move|push|reschedule|postpone) (?:it|that)(?= )`, '$2 $1'],
  [`^${missedMeeting}(?:cancel|call off) (?:it|that)[\\s.!]*$`, 'Mark $1 as canceled'],
  // "She can't, make it 12"
  [
    '^(?!(?:no|nah|sorry|actually|oh|and|wait)\\b)[^,:]{2,40}, (?:can you |please |so )*(?=(?:make|move|push) (?:it|that) )',
    '',
  ],
  ['^(?:we|i)(?: now)? expect (?:it|this|that) to close (?:on |by |in )', 'Change the close date to '],
  // "It closes mid February"
  [
    `^(?:and |oh )*(?:it|that|this)(?:['’]?ll| will| should)?(?: be closing| closes?| is closing|['’]?s closing) (?:on |by |in )?(?=(?:the )?(?:${dayWords}|next|end|\\p{L}+ \\d{4}|${durationWords})[\\s.!]*$)`,
    'Change the close date to ',
  ],
  // "Set it to high priority", "change it to warm", "put it at proposal stage"
  [
    `^(?:set|change|put|switch|turn) (it|this|that) (?:to|at|into) (?:the )?(?!(?:${dayWords}|${timeWords}|next)(?![\\p{L}\\p{N}]))(?=\\p{L}[\\p{L} ]{2,30}[\\s.!]*$)`,
    'Make $1 ',
  ],
  ['^(?:bump|knock|nudge|slide|switch) (it|this|that)\\b', 'Move $1'],
  // "Can we do Friday instead?", "actually can we do four"
  [
    `^(?:(?:actually|no|sorry|hmm)[\\s,]+)*(?:(?:can|could) (?:we|you) |let['’]?s )?(?:do|say) (?=(?:on )?(?:${dayWords}|the \\d{1,2}(?:st|nd|rd|th)|${timeWords}|(?:at )?(?:\\d{1,2}|one|eleven|twelve|${countWords})(?![\\p{L}\\p{N}]))(?:,? (?:${timeWords}))?(?: instead)?[\\s.!?]*$)`,
    'Make it ',
  ],
  // "The 12th please". "The 2nd" can be an item of a list.
  ['^(?=the (?:1[1-9]|2\\d|3[01])(?:st|nd|rd|th)(?:,? (?:please|and|at|instead)\\b[^?]*|[\\s.!]*)$)', 'Make it '],
  // "Friday, and high priority"
  [`^(?=(?:on )?(?:${dayWords})(?:,? and|,) (?:\\p{L}+ priority|urgent)[\\s.!]*$)`, 'Make it '],
  // "What's it at now?"
  ["^what(?:['’]?s| is) (it|that) (?:at|going for|up to)(?: now)?[\\s.?!]*$", 'How much is $1'],
  // Users also ask for the other people of a contact's company.
  [
    "^(?:and )?(?:(?:who|contacts|people)(?: else)?(?:['’]?s| is| are| works?)* (?:at|in|for) (?:his|her|their) (?:company|firm|place)|who else(?:['’]?s| is| works) there)(?=[\\s?.!]*$)",
    'Who works there',
  ],
  [
    '^(?:and )?(?:add|set|put|give it|with) (?:an? |the )?due date (?:of |to |for |on |as )?(?=\\p{L}|\\d)',
    'Change the due date to ',
  ],
  // "And close date end of March"
  [
    `^(?:and |also )*(?:the )?(close date|closing date|due date) (?=(?:on |in )?(?:${dayWords}|\\p{L}+ \\d{4})[\\s.!]*$)`,
    'Change the $1 to ',
  ],
  [`^(?:and |also )*(?:the )?(amount|value|revenue|budget) (?=${amountWords}[\\s.!]*$)`, 'Change the $1 to '],
  // "Is it a customer now?"
  [`^(?:and )?is (it|this|that) an? (?:customer|prospect)(?: now| yet| already)?[\\s.?!]*$`, 'What type is $1'],
  // "Find Una Sheehan's company"
  [
    `^(?:(?:find|show|open|what['’]?s|what is|which is)(?: me)? )?((?!(?:my|our|his|her|their|the)\\b)\\p{L}[\\p{L}’'-]*(?: \\p{L}[\\p{L}’'-]*){0,2}?)['’]s (?:company|firm|employer)[\\s.?!]*$`,
    'Who does $1 work for',
  ],
  [
    "^(?:the|its) (amount|value|revenue|price|stage|status|priority|close date|closing date|budget)(?:['’]s| is| has)?(?: now| gone| changed| moved| been| went)+(?: up| down)? to ",
    'Change the $1 to ',
  ],
].map(([pattern = '', replacement = '', flags = 'isu']) => [createPattern(pattern, flags), replacement] as const);

const otherBeginnings = `called|rang|phoned|met|saw|visited|spoke|talked|left|had|got|am|will|would|can|could|should|must|may|i|we|you|he|she|they|${question}|${creation}|${plainVerbs}|order|buy|pay|pick|bring|fix|collect|prepare|chase|follow|ask|any|anything|my|the|it|that|this|these|those|no|nope|nah|not|yes|yeah|yep|ok|only|just|actually|sorry|wait|show|find|list|tell|open|move|push|change|make|cancel|delete|edit|update|mark|reschedule|postpone|free|busy|today|tomorrow|next|on|at|in|from|by|until|before|after|(?:\\p{L}+ )?(?:appointments|meetings|visits|tasks|calls|deals|leads|opportunities)`;
/** Verbs of sentences such as "Gerard can't make Tuesday at ten", which aren't about a new appointment. */
const otherSentence =
  "said|says|thinks|ca(?:n['’]?t|nnot)|won['’]?t|didn['’]?t|doesn['’]?t|closes?|closed|opens?|leaves|cancell?ed|(?:is|are|['’]s) (?!(?:coming|calling|visiting|picking|dropping|meeting)\\b)";
/** Matches a name, a day and a time, as in "Ciara Hurley Thursday 2pm". */
const bareAppointment = new RegExp(
  `^(?:do |see |meet )?(?!(?:${otherBeginnings}|${dayWords}|hi|hey|hello|hiya|so|and|ok|please|check|if|whether|let|get|give)\\b)(?!.*(?:\\?|\\b(?:if|whether|free|busy|available|can you|could you|${otherSentence})(?!\\p{L})))\\p{L}(?:[\\p{L}\\p{N}’'&,/-]+ |[\\p{L}\\p{N}] ){1,9}?(?:${spokenDay},? ${spokenTime}|${spokenTime},? ${spokenDay}(?![\\p{L}\\p{N}]))`,
  'isu',
);

/** Matches what users tell about a person or company, as in "Una Power is away until Monday". */
const customerFact =
  /^(\p{Lu}[\p{L}’'&-]+(?: (?:(?:of|and) )?\p{Lu}[\p{L}’'&-]+)+)(?:['’]s)? (?!(?:is|are) (?:coming|calling|visiting|dropping|here|on the (?:phone|line))\b)(?=[\p{Ll}’']+ \S)/u;

const habit =
  /^(?:told|mentioned|says|said|confirmed|accepted|agreed|decided|thinks?|closes?|opens?|prefers?|likes?|only|never|always|uses?|pays?|starts?|finish(?:es)?)(?!\p{L})(?!.*\?)/u;

/** Matches "mark the panels task done and add one to ring Pat on Monday", where the day isn't that of the change. */
const changeAndRequest =
  /^((?:mark|tick|cross|complete|finish|move|push|change|make|close|put|the|my|we|i)\b[^?]*?),? and (?:then )?((?:add|create|make|put in|book|schedule|log|set up) (?:an?|another|one)\b.*|remind me\b.*)$/is;

/**
 * Matches a reason and a request that follows without punctuation, as in "ronan is sick cancel my meeting with him". In
 * "Una wants to move the visit", the verb doesn't begin a request.
 */
const reasonAndRequest =
  /^(?<reason>(?<name>(?!(?:i|we|you|he|she|it|they|that|this|there|who|what|when|where|which|how|why|if|remind|add|create|log|note|task|new|the|my|our|an?)(?!\p{L}))\p{L}[\p{L}’'-]*?(?: \p{L}[\p{L}’'-]*?)?)(?:['’]s| (?:is|has|had|can['’]?t|cannot|won['’]?t|rang|called|phoned|got))(?= )[^?,.;]*?(?<! (?:to|me|we|i|you|he|she|they|and|or|not|a|an|the|my|his|her|their|for|next|new|team))),? (?:(?:so|and|please|can you|could you) )*(?<request>(?:cancel|call off|move|push|reschedule|postpone|(?:call|ring|phone|text|message|e-?mail)(?! (?:number|address|is|has|was|changed|now)\b)|tell|remind me|book|add an?|create|put in|set up) \S.*)$/isu;

/** Puts the request before its reason, and replaces "him" with the name. Messages and calls don't need the reason. */
function withRequestFirst(text: string): string {
  const { reason = '', name = '', request = '' } = reasonAndRequest.exec(text)?.groups ?? {};
  // With a comma, only "him" needs the name.
  if (!request || (text.includes(',') && !/\b(?:him|her|them)\b/i.test(request))) return text;
  const named = request
    .replace(/\b(?:him|her|them)(?= |[.!]*$)(?! (?:\p{L}+ )?(?:mobile|number|email|office|visit|meeting))/iu, name)
    .replace(/\b(?:his|her|their)(?= )/iu, `${name}'s`)
    .replace(
      new RegExp(
        `^(?:cancel|call off|move|push|reschedule|postpone) (?:our|the|my) ${meeting}(?= (?:to|until|till|for|back)\\b|[\\s.!]*$)`,
        'i',
      ),
      (words) => `${words} with ${name}`,
    );
  const isChange = /^(?:cancel|call off|move|push|reschedule|postpone)\b/i.test(request);
  const needsReason = named === request && !/^(?:call|ring|phone|text|message|e-?mail|tell)\b/i.test(request);
  return isChange || needsReason ? `${named}, ${reason}` : named;
}

/** Changes the office number instead of the mobile one in "Helen's new number is 051 123 456". */
function withNumberKind(request: string, written: string): string {
  const [number = ''] = /(?<=^Change .*\bmobile\b.* to )[+\d(][\d\s()-]{6,}$/i.exec(request.trim()) ?? [];
  const isOffice = landlineStart.test(number) && !/\b(?:mob|mobile|cell)\b/i.test(written);
  return isOffice ? request.replace(/\bmobile(?: number)?\b/i, 'office number') : request;
}

const priorityAtEnd = `,? (?:and )?(?:(?:make|mark|set) it )?(?:as |to |with |at )?(?:(high|medium|low|top) priority|urgent)((?: (?:due|by|on|for|before|today|tomorrow|next|this|\\p{L}+day)\\b[^?]*)?)[\\s.!]*$`;
const taskWithPriority = new RegExp(
  `^((?:create|add|new|make|set(?: up)?|put(?: in)?)(?: me)? (?:an? )?(?:new )?)(task|to-?do|reminder)\\b(.+?)${priorityAtEnd}`,
  'iu',
);
const reminderWithPriority = new RegExp(`^remind me (.*?\\bto) (.+?)${priorityAtEnd}`, 'iu');

/**
 * Puts the priority first in "a task to call Una and make it high priority". Otherwise, it would be a part of the text.
 */
const withPriority = (text: string): string =>
  text
    .replace(
      taskWithPriority,
      (_, start: string, type: string, words: string, priority = 'high', rest: string) =>
        `${start.replace(/^(?:set|put)(?: up| in)? /i, 'create ')}${priority} priority ${type}${words}${rest}`,
    )
    .replace(
      reminderWithPriority,
      (_, start: string, words: string, priority = 'high', rest: string) =>
        `Create a ${priority} priority task ${start} ${words}${rest}`,
    );

/** Writes "training on Friday all day" with its hours. */
const withWholeDay = (request: string): string =>
  request.replace(
    new RegExp(
      `^(Create an? (?:\\p{L}+ )?(?:${meeting}|call)(?!\\p{L})(?:(?! (?:he|she|they|it|that|because) )[^?])*?),? (?:for )?(?:all day|the (?:whole|full|entire) day)(?: long)?(?!\\p{L})`,
      'iu',
    ),
    '$1 from 9:00 to 17:00',
  );

/**
 * Puts the day first in "remind me to call Una tomorrow at ten about the door". The task's text would otherwise contain
 * a day that is wrong after a change.
 */
const withDayFirst = (request: string): string =>
  request.replace(
    new RegExp(
      `^((?:remind me|(?:create|add|new|make)(?: me)?(?: an?)?(?: new)?(?: \\p{L}+ priority)? (?:task|reminder|to-?do))) to ((?:(?! (?:about|that|if|${meeting.slice(3, -1)}|call|review|until|till|since|from)s? )[^?,])*?) ((?:on |by )?(?:${dayWords})(?:,? (?:${timeWords}))?) (?=(?:about|with|for|regarding|re|to|and) \\p{L})`,
      'iu',
    ),
    '$1 $3 to $2 ',
  );

const withCommand = (written: string): string =>
  withDayFirst(withWholeDay(withPriority(withNumberKind(toCommand(written), written))));

/** Matches messages, which can contain any statement, as in "text Gerard the address is 12 Main Street". */
const isMessage = /^(?:text|message|sms|whatsapp|tell|e-?mail(?! (?:address|of|for|is)\b)) \p{L}/iu;

function toCommand(written: string): string {
  const { text } = correctSpelling(written);
  // Capitals distinguish commands from questions such as "task list".
  if (/^TASK (?!LIST\b)\p{L}/u.test(written)) return written.replace(/^TASK /, 'Create a task to ');
  const [, change = '', nextRequest = ''] = changeAndRequest.exec(text) ?? [];
  const firstChange = change && toChange(change);
  if (firstChange) return `${firstChange} and ${nextRequest}`;
  const request =
    toNewRecord(written) ??
    toDescribedRequest(written) ??
    toDescribedRequest(text) ??
    (isMessage.test(text) ? undefined : toChange(text));
  if (request) return request;
  for (const [findPattern, replacement] of rewrites) {
    const source = [written, text].find((each) => findPattern(each));
    const pattern = source && findPattern(source);
    // In "Remind me to Follow up with her", the capital would make the verb a name.
    if (pattern)
      return source
        .replace(pattern, replacement)
        .replace(/(?<=^Remind me to )\p{Lu}(?=\p{Ll}+ )/u, (letter) => letter.toLowerCase());
  }
  const [fact = '', customer] = customerFact.exec(text) ?? [];
  const isFact = statementPattern.test(text) || habit.test(text.slice(fact.length));
  const isQuestion = /\b(?:right|yeah|isn['’]?t (?:he|she|it)|aren['’]?t they)[\s?.!]*$/i.test(text);
  if (customer && isFact && !isQuestion && !/\b(?:log|remind|add|put|book|write) (?:it|that|this|me)\b/i.test(text))
    return `Add a note for ${customer}: ${written}`;
  if (bareAppointment.test(text)) return `Create an appointment, ${written.replace(/^(?:do|see|meet) /i, '')}`;
  return written;
}

/** Matches the beginning of what the user has learned on a call, as in "all good with the freezer". */
const remarkStart =
  '(?:all (?:good|fine|well|grand|ok)|no (?:interest|answer|luck|reply|news|change|problems?)|happy|not (?:happy|interested|in|there)|wants?|needs?|looking for|interested|left (?:an?|him|her|them)|everything|nobody|nothing|twice|voicemail)(?!\\p{L})';

const clauses = [
  `^(${incomingCall}(?: (?:(?:on |at |this )?(?:${dayWords}|${timeWords})|earlier|just now))*) (?=${remarkStart}|(?:he|she|they|it|we)(?:['’]\\p{L}+)? )`,
  `^((?:log an? (?:\\p{L}+ )?(?:call|visit|(?:visit|call|e-?mail) report)\\b|${pastVisit}|${pastCall})[^,.;:?]{3,60}?)(?<!\\b(?:he|she|they|it|we|i|who|might|may|would|could|will|don['’]t|also|just)) (?=${remarkStart}|i (?:told|said|asked|promised|explained|mentioned|sent|gave)(?!\\p{L})|(?:he|she|they|it|we)(?:['’](?:ll|s|d|re|ve)| (?:will|wants?|needs?|is|are|was|were|has|have|had|can|could|would|might|may|said|says|asked|agreed|mentioned|told|gave|got|thinks?|likes?|loved?|decided?))(?!\\p{L}))`,
].map((pattern) => createPattern(pattern, 'iu'));

/**
 * Adds the comma to "spoke to Eoin he wants a visit on Thursday". Speech recognition leaves it out, and the day would
 * otherwise be the one of the call.
 */
const withClause = (text: string): string =>
  clauses.reduce((rest, findClause) => {
    const pattern = findClause(rest);
    return pattern ? rest.replace(pattern, '$1, ') : rest;
  }, text);

const reportBeginning = new RegExp(
  `^(?:log an? (?:\\p{L}+ )?(?:call|visit|(?:visit|call|e-?mail) report) (?:with|from|to|for|at) |${pastVisit}|${pastCall}(?:(?:to|with|from) )?)`,
  'iu',
);
const capitalizedWord = "(?!I(?!\\p{L}))\\p{Lu}[\\p{L}’'&-]*";
const capitalizedWords = `${capitalizedWord}(?: (?:(?:and|of) )?${capitalizedWord})*(?! ${capitalizedWord})`;
/**
 * Matches the customer of a report and the time, as in "Cahir Dairies yesterday" or "Helen Power this morning at ten".
 */
const reportDetails = new RegExp(
  `^(?:the )?${capitalizedWords}(?:,? (?:(?:at|in|from|of|with|and) ${capitalizedWords}|(?:(?:at|in|from|on) )?(?:${dayWords}|${timeWords}|just now|earlier)(?![\\p{L}\\p{N}])))*(?= \\p{L})`,
  'u',
);
const furtherDetail =
  /^ (?:on|at|in|from|today|yesterday|this|last|about|and|re|regarding|for|to|by|with|of|around|who|that|which|again|there|back|earlier|just|is|are|was|were|has|have)(?!\p{L})/u;

/**
 * Adds the comma to "log a call with Una Power left a voicemail" and "visited Cahir Dairies yesterday Caoimhe wants two
 * doors". All that follows the customer and the time is what the user reports.
 */
function withRemark(text: string): string {
  const [beginning = ''] = reportBeginning.exec(text) ?? [];
  const [details = ''] = (beginning && reportDetails.exec(text.slice(beginning.length))) || [];
  const remark = text.slice(beginning.length + details.length);
  return !details || furtherDetail.test(remark) ? text : `${beginning}${details},${remark}`;
}

/** In reports, "Monday" is the last one. Remarks after the first clause can contain other days. */
const withPastDay = (request: string): string =>
  request.replace(
    new RegExp(
      `^((?:log an? (?:\\p{L}+ )?(?:call|(?:visit|call) report)\\b|${pastVisit}|${pastCall}|${incomingCall})[^,.;:]*? )(?:on )?(?=${weekdayNames}\\b)`,
      'iu',
    ),
    (words) => `${words.replace(/on $/i, '')}last `,
  );

/** Forms without an apostrophe that are no words of their own. */
const contractions: Readonly<Record<string, string>> = {
  dont: "don't",
  im: "I'm",
  ive: "I've",
  thats: "that's",
  hes: "he's",
  shes: "she's",
  itll: "it'll",
  theyre: "they're",
  theyll: "they'll",
  theyve: "they've",
  youre: "you're",
  weve: "we've",
};
/** Matches "its" where it means "it is", as in "sorry, its 65" or "and its high priority", but not in "its budget". */
const itIs = new RegExp(
  `(?<=(?:^|[.,;:!?–-]\\s*)(?:(?:and|but|so|no|oh|sorry|actually|because|cause|wait)[\\s,]+)*)(it)(?=s (?:${amountWords}|${dayWords}|next|\\d+|the|an?|at|on|in|for|about|with|to|not|now|only|just|actually|really|more|worth|closing(?! date)|due(?! date)|high|medium|normal|low|top|urgent|hot|warm|cool|cold|done|finished|complete|won|lost|going|gone|been|moved|pushed|half|quarter)(?![\\p{L}\\p{N}]))`,
  'giu',
);

/** Matches "I need to leave early tomorrow, what's my last meeting", but not "I need to know what's on". */
const planAndQuestion =
  /^(?:i|we)(?:['’]\p{L}+)? (?:need|have|want|must|should|got|might|may|will|can['’]?t)(?: to)? (?<plan>(?:leave|go|head|finish|get (?:home|away|going|back)|catch|be (?:off|out|away|home|gone|back|in|at))(?!\p{L})(?:(?!\b(?:know|find|see|check|ask|tell)\b)[^?]){0,40}?)[\s,.;–-]+(?<question>(?:what|who|when|where)(?:['’]?s)? (?:(?:time )?(?:is|am|are|do|does|have|will) )?(?:my|i|we|the|our|on|next)\b[^?]*)[\s?.!]*$/iu;

/** Keeps only the question in "I need to leave early tomorrow, what's my last meeting". It's about the same day. */
function withoutPlan(text: string): string {
  const { plan = '', question: asked } = planAndQuestion.exec(text)?.groups ?? {};
  if (!asked) return text;
  const day = new RegExp(isolate(dayWords), 'iu');
  const [spokenDay = ''] = day.test(asked) ? [] : (day.exec(plan) ?? []);
  return `${asked} ${spokenDay}`.trim();
}

/** Past forms of verbs after "I'm after", which means "I have just" in Ireland. */
const justDone: Readonly<Record<string, string>> = {
  getting: 'got',
  ringing: 'rang',
  calling: 'called',
  phoning: 'phoned',
  losing: 'lost',
  winning: 'won',
  signing: 'signed',
  cancelling: 'cancelled',
  moving: 'moved',
  leaving: 'left',
  sending: 'sent',
  meeting: 'met',
  visiting: 'visited',
  speaking: 'spoke',
  talking: 'talked',
  finishing: 'finished',
};

/** Writes "I'm after losing the deal" as "I lost the deal". */
const withoutAfter = (text: string): string =>
  text.replace(
    /(?<=(?<!\p{L})(?:i|we))(?:['’](?:m|re)| (?:am|are)) (?:just )?after (\p{L}+ing)(?!\p{L})/iu,
    (words, verb: string) => (justDone[verb.toLowerCase()] ? ` ${justDone[verb.toLowerCase()]}` : words),
  );

/** Adds the apostrophes that people leave out when they type in a hurry. */
const withApostrophes = (text: string): string =>
  text
    // "Cancel Fridays meeting"
    .replace(
      new RegExp(
        `(?<=(?<!\\p{L})(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|today|tomorrow|yesterday))s(?= (?:[\\p{L}-]+ ){0,3}?(?:${meeting}|call|review|walk|task|training|workshop|agenda|diary|schedule|calendar)s?(?!\\p{L}))`,
        'giu',
      ),
      "'s",
    )
    .replace(
      /(?<![\p{L}\p{N}'’])i(?=d (?:like|love|prefer|need)\b|ll (?:be|call|see|have|text|do|ring|get|go|send|meet|drop|pop|swing|visit)\b)/giu,
      "i'",
    )
    .replace(
      new RegExp(`(?<![\\p{L}\\p{N}'’])(?:${Object.keys(contractions).join('|')})(?![\\p{L}\\p{N}'’])`, 'giu'),
      (word) => word.charAt(0) + (contractions[word.toLowerCase()] ?? word).slice(1),
    )
    .replace(itIs, "$1'");

const amountOrNumber = `(?=(?:about |around |roughly )?(?:${amountWords}|[€$£]?\\d))`;
/** Named values of a new record, such as "rank hot" or "dairy industry". */
const labeledValues = [
  '(?:their|his|her) (?:web ?site|phone|number|e-?mail|address)',
  'rank (?:hot|warm|cool|cold)',
  'source (?:the )?(?:web|website|internet|trade|fair|show|partner|referral|campaign|phone|e-?mail)',
  `(?:budget|value|amount|revenue|(?:win )?probability)(?: is| of)? ${amountOrNumber}`,
  '(?:priority (?:high|medium|low)|stage (?:qualification|site survey|proposal|negotiation))',
  '(?:industry \\p{L}+|(?!(?:the|this|our|an?|in|of|for) )\\p{L}+ industry)(?=[\\s.!]*$| (?:phone|in|type|source|rank))',
].join('|');
const beforeLabel = new RegExp(
  `(?<=^(?:\\p{L}+ ){0,4}(?:lead|deal|opportunity|account|company|customer|prospect|contact) [^?]*[^,.;:?]) (?=(?:${labeledValues})(?!\\p{L}))`,
  'giu',
);
/** Matches a surname after other details, as in "new contact Eileen from Tralee Cider surname Moriarty". */
const lateSurname =
  /^((?:\p{L}+ ){0,3}contact,? (?:called |named )?\p{L}[\p{L}’'-]*)( [^?]*?),? (?:(?:her|his|and the|the) )?(?:surname|last name|second name)(?: is|['’]s)? (\p{L}[\p{L}’'-]*)/iu;

/** Adds commas before named values such as "rank hot", which would otherwise become a part of the record's name. */
const withLabels = (text: string): string =>
  /^(?:\p{L}+ ){0,3}(?:new|create|add|open)\b/iu.test(text)
    ? text
        .replace(beforeLabel, ', ')
        .replace(
          /(?<=contact,? )first name(?: is)? (\p{L}[\p{L}’'-]*)(.*?)[\s,]+(?:surname|last name|second name)(?: is)? (\p{L}[\p{L}’'-]*)/iu,
          '$1 $3$2',
        )
        .replace(lateSurname, '$1 $3$2')
        .replace(/(?<=\bcontact\b.*),? company(?: is|:)? (?=\p{L})/iu, ' at ')
        .replace(/(?<=\bcontact\b.*),? job title(?: is|:)? (?=\p{L})/iu, ', ')
        .replace(/\bsource (?:the )?(?:website|internet)\b/i, 'source web')
    : text;

const ordinals =
  'first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth'.split(
    ' ',
  );

/** Writes "seventh" as "7th". */
function toOrdinalNumber(word: string): string {
  const day = ordinals.indexOf(word.toLowerCase()) + 1;
  return `${day}${['st', 'nd', 'rd'][day - 1] ?? 'th'}`;
}

const teens = 'thirteen fourteen fifteen sixteen seventeen eighteen nineteen'.split(' ');

/** Removes the "um" and "like" in "a visit on, um, Friday at like three". */
const withoutHesitation = (text: string): string =>
  text
    .replace(/(?<=^|[\s,])(?:um+|uh+|er+m)\b[\s,]*/giu, '')
    // Speech recognition writes "three o clock".
    .replace(/(?<=\b(?:\d{1,2}|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve) o) clock\b/giu, "'clock")
    // "I need to ring Pat on Monday, remind me, high priority"
    .replace(/(?<=\p{L}.*),? remind me,? (high|medium|low|top) priority[\s.!]*$/iu, ' $1 priority, remind me')
    // "High priority task send the contract"
    .replace(
      /^(high|medium|low|top) priority (task|to-?do|reminder) (?=\p{L}+ \p{L})([^?]+?)[\s.!]*$/iu,
      '$2 $3 $1 priority',
    )
    .replace(/(?<=\b(?:an?|another|new) )to do(?= )/giu, 'to-do')
    .replace(/\bto dos\b/gi, 'to-dos')
    // "It's a prospect in Ennis", after a new account
    .replace(
      /^(?:it['’]?s|they['’]?re) (?:an? (?:new )?(?:prospect|customer|company) )?in (\p{L}+)(?=[\s.!]*$)/iu,
      (words, town: string) => (isTownName(town) ? `change the location to ${town}` : words),
    )
    // "The price on the pier cold room"
    .replace(/(?<=\bthe (?:price|amount|value|budget)) on (?=(?:the|my|our) )/iu, ' of ')
    // "A visit with Caoimhe the twentieth half two to four"
    .replace(
      new RegExp(
        `(?<=^(?:an? |new |create |book |add |schedule |plan |set up |arrange )*(?:\\p{L}+ )?(?:${meeting}|call) .*\\p{L}) the (${ordinals.slice(3).join('|')}|twentieth|\\d{1,2}(?:st|nd|rd|th))(?=,? (?:at |from |half |quarter |\\d|noon|one|eleven|twelve|${countWords}))(?<! (?:on|for|by|of|from|to|until|till|before|after|january|february|march|april|may|june|july|august|september|october|november|december|\\p{L}+day) the \\S+)`,
        'iu',
      ),
      ' on the $1',
    )
    // "No wait, eleven"
    .replace(/^((?:no|sorry|actually|oh)[\s,]+)(?:(?:wait|hang on|hold on)(?: now)?[\s,]+)+(?=\S)/iu, '$1')
    // "Put a comment on the reference visit"
    .replace(
      /^((?:please |can you )*(?:add|put|write|leave|make|drop)(?: in)? an? (?:quick |short )?)comment(?= )/iu,
      '$1note',
    )
    // "Lunch with Marta eleven tomorrow"
    .replace(
      new RegExp(
        `(?<=^(?:an? |new |book |create |add |schedule |plan |set up |arrange )*(?:\\p{L}+ )?(?:${meeting}|call) [^?]*\\p{L}(?<! (?:at|from|to|till|until|and|half|past|quarter|between|for|about|around|before|after|by|two|three|on|the))) (?=(?:one|eleven|twelve|${countWords}) (?:today|tomorrow|(?:on )?(?:next )?${weekdayNames})(?!\\p{L}))`,
        'iu',
      ),
      ' at ',
    )
    // "New customer Lahinch Seafoods Lahinch Co Clare"
    .replace(
      /^((?:\p{L}+ ){0,3}(?:customer|prospect|account|company|client|lead|deal) [^?]*?)(?: in)? (\p{L}+),? ((?:co\.?|county) \p{L}+)(?=$|,| (?:phone|\+?\d|they|contact|wants?|needs?)(?!\p{L}))([^?]*)$/iu,
      '$1 in $2$4, $3',
    )
    .replace(/(?<=\S .*) finally(?=[\s.!]*$)/i, '')
    // "Book Helen for ten on Tuesday"
    .replace(
      new RegExp(
        `(?<=^(?:(?:so|ok|just|then|and|please|can you|could you) )*(?:book|put|schedule|pencil|stick|slot|squeeze)(?: in)? .*) for (?=(?:\\d{1,2}(?:[:.]\\d\\d)?|one|eleven|twelve|${countWords})(?:[\\s.!]*$| (?:today|tomorrow|(?:(?:on|next|this) )?\\p{L}+day|on the)(?!\\p{L})))`,
        'iu',
      ),
      ' at ',
    )
    .replace(/(?<=\bto )the (?=(?:mon|tues|wednes|thurs|fri|satur|sun)day[\s.!]*$)/iu, '')
    .replace(new RegExp(`^to do (?=${taskVerb} |\\p{L}+ (?:the|an?|my|our|some|up|out)\\b)`, 'iu'), 'to-do ')
    .replace(
      /(?<=^(?:\p{L}+ ){0,2}(?:customer|account|prospect|company|lead|deal|contact),? )(?:it|they|s?he)['’]?(?:s| is|re| are) (?=called |named )/iu,
      '',
    )
    .replace(/^(?:log|record) that (?=i (?:just )?left (?:an? )?(?:message|voicemail))/iu, '')
    .replace(
      /^(?:add|save|put|set up|enter) ([^?,]{3,50}?) in (\p{L}+) as an? (?:new )?(customer|prospect|account)[\s.!]*$/iu,
      'new $3 $1 in $2',
    )
    .replace(
      /^((?:(?:create|add|open|save|put in|an?|new) )*)(?:potential|possible|prospective) (?:customer|client|account|company)(?= )/iu,
      '$1new prospect',
    )
    // "Add a note that they want it in May to the tunnel freezer deal"
    .replace(
      new RegExp(
        `^(?:add|put|make) an? note (?:that|saying) ([^?]{6,}?) (?:to|on|for|in) ((?:the|my|our) [^?,]{2,50}? ${notedType})[\\s.!]*$`,
        'iu',
      ),
      'add a note for $2: $1',
    )
    .replace(
      /(?<=\b(?:visit|meeting|appointment|training|demo|survey)\b.*) (?:for )?(?:half a|a half) day(?=[\s.!]*$|,| )/iu,
      ' for 4 hours',
    )
    // "Text Una at Tralee Cider happy new year"
    .replace(
      /^((?:[Tt]ext|[Mm]essage|[Ee]-?mail) (?:\p{L}[\p{L}’'-]* |(?:(?:(?:at|from|in|of|and) )?\p{Lu}[\p{L}’'-]* ){1,6}|(?!(?:\p{L}+ ){1,3}(?:i['’]?m|i|am|is|we|it['’]?s|are) )\p{L}+ (?:\p{L}+ )?(?:at|from|in) (?:\p{L}[\p{L}’'-]* ){1,3}?|\p{Ll}+ \p{Ll}+ ))(?=(?:happy|merry|thanks|thank you|congratulations|congrats|well done|good luck|see you|talk soon)(?!\p{L}))(?<!saying |that |about |good |great |grand |fine |ok )/u,
      '$1saying ',
    )
    // "Send an email to Gerard subject tunnel freezer drawings"
    .replace(
      /^(?:send |write )?(?:an? )?e-?mail to ([^?,]{3,40}?),? (?:with )?(?:the )?subject (?=\p{L})/iu,
      'email $1 about ',
    )
    // "Make it June"
    .replace(
      /^((?:(?:no|actually|sorry|and|oh)[\s,]+)*)(?:make|change) (it|that)(?: to)? (?=(?:january|february|march|april|may|june|july|august|september|october|november|december)[\s.!]*$)/iu,
      '$1move $2 to ',
    )
    // "New prospect in Cobh called Great Island Seafood"
    .replace(
      /^((?:create|add|open|new|set up)(?: an?)?(?: new)? (?:prospect|customer|account|company)) in (\p{L}+(?: \p{L}+)?) (?:called|named) ([^?,\d]+?)(?=,| (?:phone|contact|mobile|number|they|its|it's|\d)|[\s.!]*$)/iu,
      '$1 called $3 in $2',
    )
    .replace(/^(done|finished) already(?=[\s.!]*$)/i, '$1')
    // "Hot, it's for compressors"
    .replace(/^(hot|warm|cool|yes|no) (it)['’]?s (?=for |about |with |at )/iu, "$1, $2's ")
    // "A visit on Wednesday the week after next"
    .replace(/(?:the )?week after next,? (?:on )?(\p{L}+day)(?!\p{L})/iu, '$1 after next')
    .replace(/(?<!\p{L})(\p{L}+day),? (?:of |in )?(?:the )?week after next(?!\p{L})/iu, '$1 after next')
    // "That one's done"
    .replace(
      /(?<=^(?:and |so )*(?:the )?(?:that|this|first|second|third|last|other) one)['’]?s (?=(?:done|finished|complete|completed|won|lost|canceled|sorted|hot|warm|cool)\b)/iu,
      ' is ',
    )
    // "Put that one at a hundred thousand"
    .replace(/(?<=^(?:put|make|move|set|change|push|mark) (?:this|that)) one(?= \S)/iu, '')
    .replace(/^(add|sum) (?:them|these|those|it|that)(?: all)? up(?=[\s?.!]*$)/iu, "what's the total")
    // "Push it another week"
    .replace(
      /^((?:push|move|put|delay|postpone) (?:it|this|that)(?: back| out)?) another (?=(?:day|week|month|hour)\b)/iu,
      '$1 by a ',
    )
    // "Company called Burren Foods in Ennis"
    .replace(/^(?:an? )?(company|customer|client|prospect|account) (?=called |named )/iu, 'new $1 ')
    .replace(
      /^(?:add|save|put|set up|enter) ([^?,]{3,50}?) as an? (?:new )?(customer|prospect|account) (in \p{L}+(?: \p{L}+)?)(?=[\s.!]*$|,)/iu,
      'new $2 $1 $3',
    )
    // 'Mark the task "Order seals" as complete'
    .replace(/\bthe (task|deal|opportunity|lead|appointment|meeting|visit) ["“]([^"”]+)["”]/iu, 'the $2 $1')
    // "Lead: Nenagh Meats / blast chiller / 40k"
    .replace(/(?<=^(?:new )?(?:lead|deal|opportunity|contact|account|customer|prospect):? .*) [/|] /giu, ', ')
    // "New account: Blackrock Foods, Cork"
    .replace(
      /^((?:(?:create|add|an?|new) )*(?:account|customer|prospect|company):? [^\d]{3,60}?), (\p{L}+(?: \p{L}+)?)(?=,|[\s.!]*$)/iu,
      (words, company: string, town: string) => (isTownName(town) ? `${company} in ${town}` : words),
    )
    // "Meeting tomorrow with Una Power 2 to 3"
    .replace(
      new RegExp(
        `(?<=^(?=.*${isolate(dayWords)})(?:an? |new |create |book |add )*${meeting} .*\\p{L} )(\\d{1,2}(?:[:.]\\d\\d)?) ?(?:to|-|–|till|until) ?(\\d{1,2}(?:[:.]\\d\\d)?(?: ?[ap]m)?)(?=[\\s.!]*$)(?<!(?:from|between) .*)`,
        'iu',
      ),
      'from $1 to $2',
    )
    // "Put the deal up to 80k, and close it end of January"
    .replace(
      /,? and close it (?:at |on |by |in )?(?=(?:the )?(?:end|\d|mid|first|last|\p{L}+ \d|january|february|march|april|may|june|july|august|september|october|november|december)\b)/iu,
      ' and the close date to ',
    )
    // "Put in a call to Ana Popescu about the drawings"
    .replace(
      new RegExp(
        `(?<=^(?:create|put in|add|schedule|book|plan|arrange|set up|pop in|stick in) an? (?:\\p{L}+ )?call) to (?!(?:${purpose})(?!\\p{L}))(?=\\p{L}+ )`,
        'iu',
      ),
      ' with ',
    )
    // "Just left Ballymore Creamery, log a visit, they want a quote"
    .replace(
      /^((?:(?:i|we)(?:['’]ve|['’]m| was| were| am)? )?(?:just )?(?:left|visited|met|saw|was|were|been|spoke|talked|rang|called|phoned|had|back from|out of|off)(?!\p{L})[^?]{4,}?)[\s,.;–-]+log (?:an? )?(visit|meeting|call)(?: report)?[\s,.:;–-]*([^?]*?)[\s.!]*$/iu,
      (_, event: string, type: string, remark: string) =>
        `${event}${remark && `, ${remark}`}, log a ${/^call$/i.test(type) ? 'call' : 'visit report'}`,
    )
    // "Call the contact on the second"
    .replace(
      /^(call|ring|phone|text|e-?mail) the (?:contact|person|buyer) (?:on|for|of|in) the (first|second|third|fourth|fifth|last)(?: one)?(?=[\s.!]*$)/iu,
      '$1 the $2 one',
    )
    // "I'm sick tomorrow, cancel the reference visit"
    .replace(
      /^(?:i['’]?m|i am|we['’]?re|we are) (?:sick|off|away|stuck|running late|not in|out|not well|delayed)[^?,;]{0,30}?[\s,;.–-]+(?:so |please |can you )*(?=(?:cancel|move|push|call off|reschedule|postpone) )/iu,
      '',
    )
    // "He's not answering, text him"
    .replace(
      /^(?:(?:he|she|they)(?:['’]?(?:s|re)| is| are| was| were| did| has| have| ca| wo)(?:n['’]?t| not)?|no (?:answer|reply|luck))(?!\p{L})[^,?.;]{0,40}?[\s,.;–-]+(?:so |and |please |just )*(?=(?:tell|text|e-?mail|message|call|ring|phone) (?:him|her|them)\b)/iu,
      '',
    )
    // "Text him instead I'm outside"
    .replace(
      /(?<=^(?:and |no |ok |actually )*(?:text|e-?mail|message|call|ring|phone) (?:him|her|them)) instead(?= \p{L})/iu,
      '',
    )
    .replace(/(?<=\b(?:at|around|for|on|by) )like /gi, '')
    .replace(/(?<=\S .*)[\s,]+(?:please|pls|plz)[\s.!]*$/i, '')
    .replace(/\bwrite (it|that|this) up(?=[\s.!]*$)/i, 'log $1')
    .replace(
      /(?<=\b(?:lead|deal|opportunity|task|appointment|visit|meeting)\b.*),? and (?:call|name) it (?=\p{L})/iu,
      ' called ',
    )
    // "New deal for Nenagh Meats name fish counter value 18 thousand"
    .replace(/(?<=\bnew (?:lead|deal|opportunity)\b.*) name(?:['’]s| is|:)? (?!(?:of|and)\b)(?=\p{L})/iu, ' called ')
    // "Move it to the eleventh", "the site visit is moved to the fifteenth"
    .replace(
      new RegExp(
        `(?<=(?<!\\p{L})(?:mov|push|bring|shift|chang|put|slip|postpon|delay|reschedul)\\p{Ll}*(?!\\p{L}).* to the )(${ordinals.join('|')})(?=[\\s.!]*$| (?:of|at)\\b)`,
        'iu',
      ),
      toOrdinalNumber,
    )
    // "Cancel my visit to Westport on the eighth"
    .replace(
      new RegExp(
        `(?<=^(?:cancel .* on|(?:(?:my|show|any|what|the|me) )*(?:tasks|to-?dos|meetings|appointments|visits)(?: due)? (?:on|for)) the )(${ordinals.join('|')})(?=[\\s.!]*$)`,
        'iu',
      ),
      toOrdinalNumber,
    )
    // "New task for the seventh ask Nuala about the pallets"
    .replace(
      new RegExp(
        `(?<=\\b(?:task|to-?do|reminder|remind me) (?:for |on |by |due )+the )(${ordinals.join('|')})(?= (?:to )?${taskVerb}\\b)`,
        'iu',
      ),
      (word) => toOrdinalNumber(word),
    )
    // "Due the twenty second"
    .replace(
      /(?<=\bthe )(twenty|thirty)[- ](first|second|third|fourth|fifth|sixth|seventh|eighth|ninth)(?=[\s,.!?]*$|,? (?:of|at|in|with|from|for|to|please)\b)/giu,
      (_, tens: string, unit: string) => {
        const index = ordinals.indexOf(unit.toLowerCase());
        return `${tens.toLowerCase() === 'twenty' ? 2 : 3}${index + 1}${['st', 'nd', 'rd'][index] ?? 'th'}`;
      },
    )
    // "Cancel today's review he is sick"
    .replace(/(?<=^cancel [^,?]{6,}) (?=(?:he|she|they|i|it)(?:['’]| (?:is|are|has|have|was|can)\b))/iu, ', ')
    // "On the eight of January"
    .replace(
      /(?<=\bthe )(one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)(?= of (?:january|february|march|april|may|june|july|august|september|october|november|december)\b)/iu,
      (word) =>
        String(['one', 'two', ...countWords.split('|').slice(1), 'eleven', 'twelve'].indexOf(word.toLowerCase()) + 1),
    )
    // "Spiral freezer hundred and twenty thousand"
    .replace(
      /(?<!\b(?:an?|one|two|three|four|five|six|seven|eight|nine|\d+) )\bhundred(?= (?:and )?(?:\p{L}+[ -]){0,2}(?:thousand|grand|million)\b)/giu,
      'a hundred',
    )
    .replace(/(?<![\p{L}'’])['’]?til(?= )/giu, 'till')
    .replace(/(?<=^(?:move|push|postpone|delay|put|shift|reschedule)\b.* )till(?= )/iu, 'until')
    .replace(/(?<=^(?:\p{L}+ ){0,3}new )client(?= )/iu, 'customer')
    // "Log a meeting with Ana from this morning"
    .replace(new RegExp(`^(log [^,.?]*?) from (?=${pastDay}\\b)`, 'iu'), '$1 ')
    // "The win chance of the cold room"
    .replace(/\b(?:win(?:ning)?|success) (?:chances?|rate|odds|likelihood)\b/gi, 'win probability')
    // "Record a call with Helen Power from this morning"
    .replace(/^(?:record|register|write up|file) (?:an?|the|my) (?=(?:phone )?call\b|visit\b)/i, 'log a ')
    .replace(/(?<=\b(?:task|to-?do|reminder|remind me)\b.* )priority (high|medium|low)(?!\p{L})/iu, '$1 priority')
    // "An appointment for the nineteenth, dentist at three"
    .replace(
      new RegExp(
        `(?<=\\b(?:appointment|meeting|visit) (?:for|on) the )(${ordinals.slice(10).join('|')})(?= \\p{L})`,
        'iu',
      ),
      toOrdinalNumber,
    )
    // "On the eleventh in the afternoon"
    .replace(
      new RegExp(`(?<=\\b(?:on|by|for) the )(${ordinals.join('|')})(?= in the (?:morning|afternoon|evening)\\b)`, 'iu'),
      toOrdinalNumber,
    )
    .replace(/(?<=(?:^|,|\bfor|\btakes?|\babout) )hour(?= and a half\b)/giu, 'an hour')
    .replace(/(?<=\bme )2(?= (?!(?:days?|hours?|hrs?|weeks?|min(?:ute)?s?)\b)\p{L})/giu, 'to')
    // In "they need 2 more doors", it's a number.
    .replace(/(?<=\b(?:need|want|have|got) )2(?= (?!(?:\p{L}+ ){0,2}\p{L}+s\b)\p{L})/giu, 'to')
    .replace(
      /(?<=\p{L}[.!,;]\s*)(?:how (?:do|can|would) (?:i|we|you) do (?:that|it|this)|(?:can|could|would) you do (?:that|it|this)(?: for me)?|is that possible)\?\s*$/iu,
      '',
    )
    // "Make it sixteen". Smaller numbers can be times.
    .replace(
      new RegExp(
        `(?<=^(?:(?:no|actually|sorry|and|oh)[\\s,]+)*(?:make|put|change) (?:it|that)(?: to)? )(${teens.join('|')})(?=[\\s.!]*$)`,
        'iu',
      ),
      (word) => String(teens.indexOf(word.toLowerCase()) + 13),
    )
    // Otherwise, the meeting would be a new one.
    .replace(
      new RegExp(`^((?:i |we )?(?:just )?)had (an? )?(?:quick |short |long |good )?${meeting} with (?=[^?]+$)`, 'iu'),
      (_, subject: string, article?: string) => `${subject || (article ? '' : 'I ')}met `,
    )
    // In "remind me Friday to order seals then", it isn't part of the task.
    .replace(new RegExp(`(?<=\\bremind me\\b.*${isolate(dayWords)}.*)\\s+then[\\s.!]*$`, 'iu'), '')
    // The company calls them "cool".
    .replace(/\bcold(?= (?:ones?|leads?)\b)/gi, 'cool')
    .replace(/\bem (?=\p{Lu})/gu, '')
    .replace(/(?<=\p{L}.*)[\s\p{Extended_Pictographic}]*\p{Extended_Pictographic}\s*$/u, '');

const findLateTarget = createPattern(
  `^((?:\\p{L}+ ){0,4}visit) ((?:(?:${spokenDay}|${spokenTime}),? )+)to (?!(?:${purpose}|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)\\b)(\\p{L}[\\p{L}’'& -]*?)(?=[\\s.!]*$|,| (?:about|to|next (?:week|month)|${spokenDay}|${spokenTime})(?!\\p{L}))`,
  'iu',
);

/**
 * Puts the customer before the time in "a visit on the 14th to Dunmore Bakery", where it could be the purpose of the
 * visit.
 */
function withTarget(text: string): string {
  const pattern = findLateTarget(text);
  return pattern
    ? text.replace(pattern, (_, visit: string, moment: string, name: string) => `${visit} to ${name} ${moment.trim()}`)
    : text;
}

/** Words after a recipient that don't begin the text of the message. */
const recipientDetails =
  '(?:the (?:address|number|mobile|phone|e-?mail)(?: number| address)? of|about|re|regarding|that|saying|at|from|in|of|for|on|and|or|to|with|who|back|again|now|please|instead|today|tomorrow|later)(?!\\p{L})';
/** Matches things to send, as in "email Gerard the price list". Only sentences are the text of a message. */
const onlyThing =
  "(?:the|his|her|their|our|my|an?|some|that|those) (?:(?!(?:is|are|was|were|will|has|have|had|can|went|came|left|looks?|needs?|works?|wants?|starts?)(?!\\p{L})|\\p{L}+(?:ed|['’]s)(?!\\p{L}))\\p{L}+(?: |[\\s.!]*$)){1,4}$";
const messageTo = new RegExp(
  `^([Tt]ext|[Mm]essage|[Ee]-?mail|[Ss]ms) ((?:him|her|them)|${capitalizedWords}(?: and ${capitalizedWords})?) (?!${recipientDetails}|${onlyThing})(?=\\S+ \\S)`,
  'u',
);
const messageToFirstName = new RegExp(
  `^(text|message|e-?mail|sms)(${recipient}) (?!${recipientDetails}|${onlyThing})(?=(?:the|your|our|my|there|all|no|yes|we|i|it|an?|nice|good|great|lovely|glad)(?:['’]\\p{L}+)? \\S)`,
  'iu',
);

/** Adds "saying" to "text Eoin Gleeson the visit is confirmed". Otherwise, this could be a question about the visit. */
const withMessage = (text: string): string =>
  text.replace(messageTo, '$1 $2 saying ').replace(messageToFirstName, '$1$2 saying ');

/** Four digits that can only be a year are no time. */
const notYear = '(?!19|20)';
const fourDigits = '([01]\\d|2[0-3])([0-5]\\d)(?!\\d)';
const clockAfterDay = new RegExp(
  `(?<=(?:${dayWords}),? )${notYear}${fourDigits}(?:( ?(?:to|until|till|[-–]) ?)${fourDigits})?`,
  'giu',
);
const clockBeforeDay = new RegExp(`(?<![\\p{L}\\p{N}.,:/-]|\\d )${notYear}${fourDigits}(?=,? (?:${dayWords}))`, 'giu');

/** Writes times such as "1400 to 1530" next to a day with colons. Other numbers with four digits can be anything. */
const withColons = (text: string): string =>
  text
    .replace(clockAfterDay, (_, hour, minute, separator, endHour, endMinute) =>
      separator ? `${hour}:${minute}${separator}${endHour}:${endMinute}` : `${hour}:${minute}`,
    )
    .replace(clockBeforeDay, '$1:$2');

/**
 * Turns a request in free words into a plain one: applies the user's own corrections, removes polite words, and begins
 * with a usual command. Returns other utterances unchanged.
 */
export const toPlainRequest = (written: string): string =>
  [
    withApostrophes,
    withoutAfter,
    withoutPlan,
    withoutPoliteWords,
    withDirectSpeech,
    withoutHesitation,
    withPhoneNumbers,
    withEmailAddresses,
    withHundreds,
    withDigitalTimes,
    withColons,
    withTotalPrice,
    withoutRetractions,
    withRemark,
    withClause,
    withTask,
    withoutCourtesy,
    withoutPoliteWords,
    withLabels,
    withRequestFirst,
    withArticle,
    withTarget,
    withCommand,
    withMessage,
    withRemark,
    withClause,
    withPastDay,
  ].reduce((text, apply) => apply(text), written);
