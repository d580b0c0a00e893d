import { createPattern } from './longPatterns.ts';
import { amountWords } from './spokenAmounts.ts';
import { dayWords, lengthWords, timeWords } from './spokenTimes.ts';

const end = '(?: for me| please| thanks| so| then)*[\\s.!]*$';
const polite = '(?:so |and |then |please |just |(?:can|could|will|would) you )*';
const obligation =
  "(?:i|we)(?:['’]?(?:ve|m|ll)| have| am| will)?(?: got| going| supposed| due)? ?(?:need to|have to|must|gotta|got to|to) ";
const kind = '(?:meeting|appointment|visit|call|demo)';
const day = `(?:on |next |this )?(?:${dayWords})`;
const wholeDay = '(?:(?:this|next) )?(?:today|tomorrow|(?:mon|tues|wednes|thurs|fri|satur|sun)day(?: week)?)';
/** Words for days of visits and calls that are over. */
export const pastDay =
  '(?:this (?:morning|afternoon)|yesterday|today|last (?:night|week|\\p{L}+day)|(?:mon|tues|wednes|thurs|fri)day)';
const hour = `(?:at )?(?:${timeWords}|\\d{1,2}(?:[:.]\\d\\d)?(?: ?[ap]m)?)`;
const moment = `(?:${day}(?:,? ${hour})?|${hour}(?:,? ${day})?)`;
/** Visits that people report without the word: "no show at Kinsale Poultry", "called out to them". */
const onSite =
  '(?:no[- ]show|(?:called|went|dropped|popped|drove|was) (?:out|over|down|up|in|by|round|into)|on site|in with|at their)\\b';

const noteDown =
  '(?:(?:put|write|jot|note|take) (?:that|it|this) down|make a note(?: of (?:that|it|this))?|note (?:that|it)|(?:put|add|stick) (?:that|it|this) (?:in|into|on|to) (?:the|his|her|their|my) (?:notes?|file|record)|(?:add|put|save) (?:that|it|this)(?: in| down)? as a note)';
/** Words that begin what users note about a customer. */
const factVerb =
  "(?:he|she|they|who)(?:['’](?:s|re|ve|ll|d))?|is|are|was|were|has|have|had|will|won['’]?t|wants?|needs?|said|says|told|asked|likes?|prefers?|can|can['’]?t|cannot|could|do|does|don['’]?t|doesn['’]?t|only|never|always|closes?|closed|opens?|moved|changed|uses?|pays?|got|gets";

/**
 * Requests that people describe instead of naming a type, and plain ones for them. What the user wants at the end of a
 * sentence counts: "I need to talk to Ana, put a call in for Friday" is a call, and no task. The first match counts.
 */
const rewrites = [
  // "Block off Thursday afternoon for paperwork", "block Friday morning"
  ...Object.entries({ morning: '9:00 to 12:00', afternoon: '13:00 to 17:00' }).flatMap(([part, hours]) => {
    const start = `^(?:block|keep|hold)(?: out| off)? (?:on )?(${wholeDay}) ${part}(?: (?:free|out|off))*`;
    return [
      [`${start} for (?!an?\\b|\\d)(\\p{L}[\\p{L} ]{2,40}?)${end}`, `Create an appointment called $2 $1 from ${hours}`],
      [`${start}${end}`, `Create an appointment called Blocked $1 from ${hours}`],
    ];
  }),
  // "Put the dentist in for Thursday at 5", "block Friday"
  [
    `^(?:put|stick|pop|pencil) ((?:the|my) (?!(?:[\\p{L}-]+ )?(?:${kind}|deal|task|lead)\\b)[^,?]{3,40}?) in (?:for|at) (?=(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve) (?:on |today|tomorrow|\\p{L}+day))`,
    'Create an appointment called $1 at ',
  ],
  [
    `^(?:put|stick|pop|pencil) (?=(?:the|my) )(?![^?]*\\b(?:${kind}|deal|task|lead)\\b)([^,?]{3,40}?) in (?:for|on) (?=${moment})`,
    'Create an appointment called $1 on ',
  ],
  [
    `^(?:block|keep|hold)(?: out| off)? (${moment})(?: (?:free|out|off))*${end}`,
    'Create an appointment called Blocked on $1',
  ],
  // "Ballymore Creamery are closed until the 22nd, make a note of that"
  [
    `^(?:(?:i['’]?m |i )?(?:just )?(?:out of|back from|left|leaving|was (?:at|with)|met|saw|visited) )?(?!(?:${factVerb}|i|we|it|that|this|there|please|the|an?|my|our|his|her|their)\\b)((?:(?! (?:the|an?|my|our|his|her|their) )[^:,?]){3,50}?)(?:[:,]| (?=(?:${factVerb}|the|an?|my|our|his|her|their)(?!\\p{L}))) ?([^?]{4,}?)[,.;]? ${polite}${noteDown}${end}`,
    'Add a note for $1: $2',
  ],
  [
    `^(\\p{Lu}[\\p{L}’'&-]+(?: (?:(?:of|at|from|in|and) )?\\p{Lu}[\\p{L}’'&-]+)+) (?=\\p{Ll})([^?]{4,}?)[,.;]? ${polite}${noteDown}${end}`,
    'Add a note for $1: $2',
    'su',
  ],
  // "Ronan Kerrigan's wife had a baby, make a note of that", "the gate code is 4411, note that down"
  [`^(?!${polite}(?:put|write|jot|note|make|add)\\b)([^?]{8,}?)[,.;]? ${polite}${noteDown}${end}`, 'Add a note: $1'],
  ['^(?:put|stick|pop|leave|drop) (an? (?:quick |short )?note) (?:in|down|up) (?=(?:for|on|with) )', 'Add $1 '],
  // "Add a note she's away until Friday"
  [
    "^(?:add|make|create|write|take|put in|leave) an? (?:quick |short )?note,? (?!(?:for|to|on|about|that|here|there|saying|with|in|at|from|and|please|thanks|down|up)\\b)(?=\\p{L}[\\p{L}’']* \\p{L})",
    'Add a note: ',
  ],
  [
    '^(?:and |also )*(?:add |put in |make |take )?another note(?: there| on that| for (?:it|that|them|him|her))?[\\s,:;–-]+(?=\\p{L})',
    'Add a note: ',
  ],
  [
    `^(?=(?:update|finish|revise) (?:the|an?|some|my|our|his|her|their) [^?]* by (?:${dayWords})[\\s.!]*$)`,
    'Remind me to ',
  ],
  // "Bring the samples for Marta by Thursday"
  [
    `^(?=(?:bring|take|check) (?:the|an?|some|my|our|his|her|their) (?![^?]*\\b(?:forward|back|earlier|later|up|down|${kind.slice(3, -1)}|review)\\b)[^?]* (?:by|on|for|before) (?:${dayWords})[\\s.!]*$)`,
    'Remind me to ',
  ],
  [`^book in (?!an?\\b|the\\b)(?=\\p{L}[\\p{L}’' -]{2,50}? (?:for|on) ${day})`, 'Create an appointment, '],
  // "I emailed Marta the drawings, log it"
  [
    `^((?:(?:i|we)(?:['’]?ve| have)? )?(?:just )?(?:e-?mailed|got an e-?mail from|sent [^?]* an e-?mail)[^?]*?|(?:an? )?e-?mail (?:from|to) [^?]+?|[^,?]{3,40} e-?mailed[^?]*?)[,.;]? ${polite}log (?:it|that|this)${end}`,
    '$1, log an email report',
  ],
  // "Call Iwona on Thursday, put that down as a task"
  [
    `^(?:${obligation})?([^?]{6,}?)[,.;]? ${polite}(?:put|add|stick|note|write|save|log|make|set)(?: (?:that|it|this))?(?: down| in| up)? as an? (?:task|reminder|to-?do)${end}`,
    'Remind me to $1',
  ],
  [`^tell me (?=(?:${day}|${hour}|to|in|later) )(?=.*\\bto \\p{L})`, 'Remind me '],
  ['^(?:reminder|task) to (?:self|myself)[\\s,:;–-]+', 'Create a task: '],
  [
    `^(?:put|stick|pop|add|enter|write) (an? (?:\\p{L}+ )?${kind} [^?]+?) (?:in|into|on|to) (?:my |the )?(?:diary|calendar)(?: for me)?(?= |[\\s.!]*$)`,
    'Create $1',
  ],
  // "Remind me Orla's on leave until the 11th"
  [
    `^remind me (?!(?:to|about|that|of|on|at|in|by|for|next|this|later|when|if|what|who|where|how|why|every|each|again|the (?:day|night|morning|evening|week)|after|before|around|an hour|half|please|${dayWords}|${timeWords})(?!\\p{L}))(?=\\p{L}+['’]s |\\p{L}+ (?:is|are|was|has|have|will|needs?|wants?) )`,
    'Remind me that ',
  ],
  [
    '^remind me ((?:an?|half an|two|three|\\d+) (?:hours?|minutes|mins|days?)|the day|the night) before (?=(?:my|the|our) )(?![^?]* to \\p{L})([^,?]+?)[\\s.!]*$',
    'Create a task about $2, $1 before',
  ],
  // "Una wants me to call her back tomorrow, set that up"
  [
    `^([^,?]{3,40}?) (?:wants|asked|needs) me to (call|ring|phone|text|email|visit|meet) (?:him|her|them)(?= )([^,?]*?)[,.;]? ${polite}(?:set (?:that|it) up|remind me|put (?:that|it) (?:in|down)|make a note(?: of (?:that|it))?)${end}`,
    'Remind me to $2 $1$3',
  ],
  // "New customer Sheehan Logistics in Mallow, contact is Paul Sheehan": new companies have no contact yet.
  [
    "^((?:create |add |set up )?(?:an? )?new (?:customer|client|prospect|account|company)(?! contact\\b)\\b[^?]*?)[,.;]? (?:and )?(?:the |main |their )*contact(?: there)?(?: is|['’]s|:)? (?=\\p{L})",
    '$1, ',
  ],
  [
    '^(?:ping|nudge|buzz|alert|prompt|poke|notify) me (?=(?:to|at|in|on|about|by|later|tomorrow|tonight|when)\\b)',
    'Remind me ',
  ],
  // "20 minute call with Helen Power this morning, she'll decide next week"
  [
    `^(?:an? )?(?:${lengthWords} |quick |short |long |good )*(?:phone )?(call|chat|visit|meeting) (?=(?:with|to|at) [^,.?]*\\b(?:this morning|yesterday|today|earlier|just now|last \\p{L}+)\\b[^,.?]*[,.] (?:he|she|they|all|no|very|happy|wants?|needs?)\\b)`,
    'Log a $1 report ',
  ],
  // "Log yesterday's visit to Cahir Dairies", "log a phone call with Ronan from this morning"
  [`^log (?:my |the )?(${pastDay})['’]s call(?: report)? (?:with|to|from) ([^,.?]+)`, 'Log a call report for $2 $1'],
  [
    `^log (?:my |the )?(${pastDay})['’]s (?:visit|meeting)(?: report)? (?:with|to|at) ([^,.?]+)`,
    'Log a visit report for $2 $1',
  ],
  ['^log an? (?:phone|quick|short|long) (?=call\\b)', 'Log a '],
  ['^((?:schedule|book|plan|create|add|arrange|set up|put in) an? )phone (?=call\\b)', '$1'],
  // "Put down a call with Helen Power, no answer"
  [
    `^(?:put (?:down|in)|add|create|make|enter) an? (?:phone )?call (?=(?:with|to|for) [^?]*[\\s,](?:no (?:answer|reply)|(?:left|got) (?:an? |the |his |her )?(?:message|voicemail|answering machine)|voicemail|(?:he|she|they) (?:was|were|didn['’]?t)|engaged|nobody))`,
    'Log a call ',
  ],
  // "Create a task 'check the forklift' for Friday"
  ['^([^"“”]*\\b(?:task|to-?do|reminder))[\\s,:]*["“]([^"”]+)["”]([^"“”]*)$', '$1$3: $2'],
  [
    `^(?:add|put|stick|pop) ["“]?([^"”]{3,}?)["”]? (?:to|on|onto) (?:my|the) (?:to-?do )?(?:list|tasks|to-?dos?) (?:for |by )?(${day})${end}`,
    'Create a task for $2 to $1',
  ],
  // "Add Ann Nolan to my contacts, she works at Listowel Oysters"
  [
    '^(?:add|save|put) ([^,?]{3,40}?) (?:to|in|into|as) (?:my |the |a )?(?:new )?contacts?(?=,|$)',
    'Create a new contact $1',
  ],
  // "I need to see Gerard Hanley before Friday"
  [
    `^(?:(?:i|we)(?:['’]d| would)?(?: really)? (?:need|have|want|should|must|like|ought)|need|must)(?: to)? (see|visit|meet|call out to) (?!(?:if|what|how|who|when|where|the|my|all|some(?:one|body)|people|customers)\\b)([^,?]{3,40}?)(?: again)? (before|by) (?=(?:${dayWords}|next (?:week|month))(?!\\p{L}))([^?]{0,30}?)${end}`,
    'Remind me to $1 $2 by $4',
  ],
  // "I need to see Gerard Hanley again in two weeks"
  [
    `^(?:(?:i|we)(?:['’]d| would)?(?: really)? (?:need|have|want|should|must|like|ought)|need|must)(?: to)? (?:see|visit|meet|call out to) (?!(?:if|what|how|who|when|where|the|my|all|some(?:one|body)|people|customers)\\b)([^,?]{3,40}?)(?: again)? ((?:in|on|next|this|sometime|tomorrow|\\p{L}+day)\\b[^?]{0,30}?)(?: some ?time)?${end}`,
    'Create a visit with $1 $2',
  ],
  [
    `^(?:can|could|shall|will) (?:we|i) (?:meet|see|visit) ([^?]{4,}?)[?.,;]* ${polite}put (?:it|that) in (?:the|my) (?:calendar|diary)${end}`,
    'Create a meeting with $1',
  ],
  // "For Aoife Brennan: send the drawings by Wednesday"
  [
    '^for ([^:?]{3,40}): (?=(?:call|ring|send|check|get|order|prepare|bring|book|quote|email|fix)\\b)',
    'Create a task for $1: ',
  ],
  ["^(?:please )?don['’]?t forget (?!to\\b|that\\b|about\\b)(?=\\p{L}+['’]s )", 'Remind me about '],
  [
    `^(?:please )?remember (?:that |(?=(?!to\\b|me\\b)\\p{L}+(?: \\p{Lu}\\p{L}+)? (?:${factVerb})(?!\\p{L})))`,
    'Note that ',
  ],
  // "Book Friday off"
  [
    `^(?:i['’]?m |i am )?(?:book|take|taking|have|mark|put) (?:me )?(${day}) off${end}`,
    'Create an appointment $1 for 8 hours called Off',
  ],
  // "Add to Aoife's notes allergic to nuts"
  [
    "^add to (?!(?:the|my|our|this|that|his|her|their)\\b)((?:\\p{L}+ )*?\\p{L}+?)['’]?s notes?[,:]? (?:that )?(?=\\p{L}+ )",
    'Add a note for $1: ',
  ],
  // "Eoin Gleeson is now the master distiller", "Ana Popescu is the head buyer now"
  [
    `^(\\p{L}[\\p{L}’'-]+ \\p{L}[\\p{L}’'-]+) is (?=now |[^?]* now[\\s.!]*$)(?:now )?(?:the|their) (?:new )?((?!.*\\b(?:deal|lead|customer|one)\\b)\\p{L}+(?: (?!now\\b)\\p{L}+){0,3})(?: now)?${end}`,
    'Change the job title of $1 to $2',
  ],
  // "Add that they want the new catalogue"
  ['^add that (?=(?:he|she|they|it|we|the|there|his|her|their)\\b)', 'Add a note that '],
  // "Two o'clock Friday with Marta Silva"
  [
    `^(?=(?:on|at|next|this|the|in|\\d+|noon|half|quarter|\\p{L}+day|today|tomorrow|tonight|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)(?!\\p{L}))((?:${hour},? ${day})|(?:${day},? ${hour})) with (?!(?:the|my|who)\\b)(\\p{L}[\\p{L}’'-]+(?: (?!about\\b|to\\b)\\p{L}[\\p{L}’'-]+)?)((?:(?:,| about| to) ?[^?]*)?)$`,
    'Create an appointment with $2 $1$3',
  ],
  // "New prospect in Westport, Clew Bay Mussels, 098 12345"
  [
    '^((?:create |add )?(?:an? )?new (?:prospect|customer|account)) in ([^,?]{3,30}), ([^,?]{3,50})(?=,|[\\s.!]*$)',
    '$1 $3 in $2',
  ],
  [
    '^(?:add|put|write) [\'‘“"]([^\'’”"]+)[\'’”"] (?:to|on|in) (?=(?:the|my|our|tomorrow|today)\\b)([^?]+?)[\\s.!]*$',
    'Add a note for $2: $1',
  ],
  [
    '^((?:i |we )?(?:just )?left (?:an? )?(?:message|voicemail|voice mail) (?:with|for) [^?]+?)[\\s.!]*$',
    '$1, log a call',
  ],
  // "Visit report for Nuala Sheehan yesterday he'll sign next week"
  [
    `^(?:an? )?(call|visit) report (for|with|on|about|from|at) (?!.*[,:?])(?=.* (?:he|she|they|we|it|all|no|happy|wants|needs|everything|nothing)\\b)`,
    'Log a $1 report $2 ',
  ],
  [
    "^log (?:an? |the )?(call) (?=\\p{L}[\\p{L}’'-]+ \\p{L})(?!(?:with|to|from|for|at|in|on|report|there|he|she|they|it|we|that|this)\\b)",
    'Log a $1 with ',
  ],
  [
    "^log (?:an? |the )?visit (?=\\p{L}[\\p{L}’'-]+ \\p{L})(?!(?:with|to|from|for|at|in|on|report|there|he|she|they|it|we|that|this)\\b)",
    'Log a visit report with ',
  ],
  [
    `^(?:reminder|task|to-?do) (${day}) (?=(?:call|ring|phone|text|email|order|buy|send|check|get|pay|pick|book|bring|write|fix|ask|collect|prepare|renew|chase|thank|follow)\\b)`,
    'Remind me $1 to ',
  ],
  // "Deal Tramore Meats cold room 18,500 end of March"
  [
    `^([Ll]ead|[Dd]eal|[Oo]pportunity) (?=\\p{Lu}[\\p{L}’'&-]+ [^?]*(?:${amountWords}|\\d{1,3}[.,]\\d{3}|\\d{4,}))`,
    'Create a new $1 for ',
    'su',
  ],
  // "Note to self, check the tires"
  [
    '^note to self[\\s,:;–-]+(?=(?:call|ring|phone|text|email|order|buy|send|check|get|pay|pick|book|bring|write|fix|ask|collect|prepare|renew|print|find|look|update|charge|clean|finish|tell|change)\\b)',
    'Remind me to ',
  ],
  [
    `^(?:${obligation}|i (?:want|promised|said i['’]d) to )(?:talk|speak|chat|call|ring|phone|see|meet|visit|catch up)(?: (?:to|with))? ([^,?]{3,40}?)(?: (?:this|next) week| soon| sometime)?[,.;]? ${polite}(?:put|stick|book|set up|pop|schedule|pencil)(?: in)? an? (${kind})(?: in)? (?:for |on )?(?=${moment})`,
    'Create a $2 with $1 on ',
  ],
  // "I've to be in Kinsale Poultry at 9 on Thursday week, block it out for 2 hours"
  [
    `^(?:${obligation})be (?:in|at|over in|out in) ([^,?]{3,60}?)[,.;]? ${polite}(?:block|keep|hold) (?:it|that)(?: out| off)?(?: free)?((?: for)? (?:${lengthWords}))?${end}`,
    'Create a visit to $1$2',
  ],
  [
    `^(?:${obligation})?([^,?]{4,60}?)[,.;]? ${polite}(?:block|keep|hold)(?: (?:out|off))? (?:it|that|an? (?=hour)|(?=\\d|two|three|half))((?:for )?(?:${lengthWords})|hour)?(?: out| off| free)*(?: for (?:it|that))?${end}`,
    'Create an appointment called $1 for an $2',
  ],
  // "Block out Friday morning for admin from nine to twelve"
  [
    `^(?:block|keep|hold)(?: out| off)? (${moment})(?: free)? for (?!an?\\b|\\d)(\\p{L}[\\p{L} ]{2,40}?)(?= (?:from|between|at) |[\\s.!]*$)`,
    'Create an appointment called $2 $1',
  ],
  // "I'm off on the 8th of January, put that in the calendar"
  [
    `^i(?:['’]?m| am| will be|['’]ll be) (off|away|on holidays?|on leave) (${day})[,.;]? ${polite}(?:mark|put|write|enter|note|stick|pop|add) (?:it|that)(?: down)?(?: (?:in|into|on|to) (?:my |the )?(?:diary|calendar))?${end}`,
    'Create an appointment called $1 $2 at 9:00 for 8 hours',
  ],
  // "It's Helen's birthday on the 14th, remind me that morning"
  [
    `^it['’]?s ([^,?]{4,50}?) (${day})[,.;]? ${polite}remind me(?: (?:on )?that (?:morning|day|afternoon))?${end}`,
    'Remind me $2 about $1',
  ],
  [
    '^(?:make|create|add) (?:me )?an? (task|to-?do|reminder) (?:out )?of (?:it|that|this)[\\s:,]+(?=\\p{L}+ \\p{L})',
    'Create a $1: ',
  ],
  [
    `^(?:make|create|add) (?:me )?an? (task|to-?do|reminder) (?:out )?of (it|that|this)(?= |[\\s.!]*$)`,
    'Create a $1 about $2',
  ],
  // "I promised Marta a quote by Friday"
  [
    `^i(?:['’]?ve)? (?:promised|owe) (\\p{L}[\\p{L}’'-]*(?: \\p{Lu}[\\p{L}’'-]*| \\p{Ll}+(?= (?:an?|the|some)\\b)){0,2}) ((?:an?|the|some) [^,?]+?),? (?:by|due|for|on|before) (?=(?:${dayWords}))`,
    'Remind me to send $1 $2 by ',
  ],
  // "I promised Sinéad I'd send her the service plan by Wednesday"
  [
    `^i(?:['’]?ve)? (?:promised|told) (\\p{L}[\\p{L}’'-]*(?: \\p{Lu}[\\p{L}’'-]*)?) (?:that )?(?:i['’]?(?:d|ll)|i (?:would|will)|to) (\\p{L}+) (?:him|her|them) (?=\\p{L})`,
    'Remind me to $2 $1 ',
  ],
  [`^(?:i['’]?ve )?(?:task|to-?do|reminder)(?= (?:for|on|due) (?:${dayWords}) to )`, 'Create a task'],
  // "Task for Liam O'Brien, bring the keys back, Thursday"
  [
    '^(task|to-?do|reminder) for (?!(?:today|tomorrow|this|next|my|the|\\p{L}+day)\\b)([^,?]{3,40}), (?=\\p{Ll}+ [^?]+$)',
    'Create a $1 for $2 to ',
  ],
  [
    '^(?:(?:create|add|new|make|put in) )?(?:an? )?(?:new )?task,? (high|low|medium|urgent)(?: priority)?[,:]? (?:to )?(?=\\p{L}+ \\p{L})',
    'Create a $1 priority task to ',
  ],
  [
    `^(?!(?:log|what|when|who|did|how)\\b)([^?]*${onSite}[^?]*?)[,.;]? ${polite}log (?:it|that|this)${end}`,
    '$1, log a visit report',
  ],
  [
    `^(?!(?:what|when|who|did|how)\\b)([^?]{8,}?)[,.;]? ${polite}(?:log|stick|put|pop|write|enter)(?: in| up| down)? (?:the|that|this|it as an?|that as an?|that in as an?|it in as an?) (visit|call|meeting)(?: report)?(?: in| up| down)?${end}`,
    '$1, log a $2 report',
  ],
  [
    '^log (?:the|my|our|that|this) (?:visit|meeting) (?:at|to|in|with|from) (?![^,]*\\b(?:tomorrow|next)\\b)',
    'Log a visit report for ',
  ],
  ['^log (?:the|my|our|that|this) call (?=(?:to|with|from) )', 'Log a call '],
  // "The meeting with Sinéad went well, log it"
  [
    `^((?:the|my|our) (?:meeting|visit|demo|lunch|appointment)) (?:with|at|in) ([^,?]{3,40}?) (?=(?:went|was|is|has|got|he|she|they|we|all)\\b)([^?]+?)[,.;]? ${polite}log (?:it|that|this)${end}`,
    'Log a visit report for $2, $1 $3',
  ],
  // "Rang Brendan, he'll decide on Friday, so log that and remind me to call him"
  [
    `^(?!(?:what|when|who|did|how)\\b)([^?]{6,}?)[,.;]? ${polite}log (?:it|that|this) (and|then) (?=(?:remind|create|add|put|book|set|schedule|make)\\b)`,
    '$1, log a call $2 ',
  ],
  // "Open a new 110k deal with Adare Creamery for a tunnel freezer"
  [
    `^(?:open|start|create|add)(?: up)? an? (?:new )?((?:${amountWords})(?: ?euros?)?) (lead|deal|opportunity) ([^?]+?)${end}`,
    'Create a new $2 $3, $1',
  ],
  // "Put Pat Buckley down for Thursday at 2"
  [
    `^(?:[Pp]ut|[Pp]encil|[Ss]tick|[Pp]op|[Ss]lot|[Ss]queeze|[Ff]it) (\\p{Lu}[\\p{L}’'-]+(?: \\p{Lu}[\\p{L}’'-]+)?) and (\\p{Lu}[\\p{L}’'-]+(?: \\p{Lu}[\\p{L}’'-]+)?) (?:in|down) (?:for|on) (${day}),? (?:at )?(\\d{1,2}(?:[:.]\\d\\d)?) and (\\d{1,2}(?:[:.]\\d\\d)?)[\\s.!]*$`,
    'Create a visit with $1 on $3 at $4, another visit with $2 at $5',
    'su',
  ],
  [
    `^(?:[Pp]ut|[Pp]encil|[Ss]tick|[Pp]op|[Ss]lot|[Ss]queeze|[Ff]it) (\\p{Lu}[\\p{L}’'-]+ \\p{Lu}[\\p{L}’'-]+) (?:in|down) (?:for |on )?(?=${moment})`,
    'Create an appointment, $1 on ',
    'su',
  ],
  // "There's a new place in Cobh, Harbour Bakery, put them in as a prospect"
  [
    `^(?:there['’]?s|there is|i found|we have|i have) an? new (?:place|company|crowd|outfit|customer|business) (in [^,?]+), (?:called )?([^,?]+?)[,.;]? ${polite}(?:put|add|enter|save|set) (?:them|it|that)(?: in| down| up)? as an? (?:new )?(customer|prospect|account)${end}`,
    'Create a new $3 $2 $1',
  ],
  [
    `^(?:let['’]?s )?(?:get|have|grab|do|fix|put) (an? (?:\\p{L}+ )?${kind})(?: on the books| in the books| organi[sz]ed| sorted| in)* (?=with )`,
    'Create $1 ',
  ],
  [`^(?:book|schedule|set up|arrange|get|organi[sz]e|plan) me (?:in )?(?=an? (?:\\p{L}+ )?${kind}\\b)`, 'Create '],
  // "Swap my 10 o'clock to Friday", "move Gerard Hanley from Tuesday to Wednesday"
  [
    `^(?:move|push|shift|swap|change|switch|bring) (?!(?:it|this|that|my|the|our)\\b)(?:the |my )?(?:${kind} with )?(\\p{L}[\\p{L}’' -]{2,40}?) from (${day}) to (?:the )?(?=(?:${dayWords}))`,
    'Move the meeting with $1 $2 to ',
  ],
  ['^(?:swap|switch) ((?:my|the|our) [^?]+?) to (?=the (?:morning|afternoon|evening)\\b)', 'Move $1 to '],
  [`^(?:swap|switch) ((?:my|the|our) [^?]+?) (?:to|for|with) (?:the )?(?=${moment})`, 'Move $1 to '],
  [
    '^(?:put|set|make|move|push|bring) (the (?:close|closing|due) date (?:of|for) [^?]+?) to (?=[^?]+$)',
    'Change $1 to ',
  ],
  // "Put the tunnel freezer up by ten thousand"
  [
    `^(?:put|bring|push|move|raise|increase|bump|bring) ([^?]+?)(?: up)? by (${amountWords})${end}`,
    'Change the amount of $1 to $2 more',
  ],
  [
    `^(?:drop|cut|lower|reduce|knock|bring|put|take) ([^?]+?)(?: down)? by (${amountWords})${end}`,
    'Change the amount of $1 to $2 less',
  ],
  [
    `^(?:add|put|stick) (${amountWords}) (?:to|on|onto) (?=(?:the|my|our|it|that)\\b)([^?]+?)${end}`,
    'Change the amount of $2 to $1 more',
  ],
  [`^(?:knock|take) (${amountWords}) off ([^?]+?)${end}`, 'Change the amount of $2 to $1 less'],
  // "Aoife's mobile changed, it's 085 …"
  [
    `^([^,?]{3,40}?)['’]?s (mobile|phone|number|e-?mail)(?: number| address)?(?: has| is|['’]s)?(?: changed| different| new)(?: now)?,? (?:(?:it|that)['’]?s |to |the new one is )?(?=\\S*[\\d@])`,
    "Change $1's $2 to ",
  ],
  // "New account called Burke Brothers, they're a customer in Athlone"
  [
    `^(?:new|(?:create|add|set up|open) an?(?: new)?) (?:account|company) (?:called |named )?([^,?]+?),? (?:it['’]?s|they['’]?re|they are|it is) an? (customer|prospect)(?=(?: (?:in|from) [^?]+)?[\\s.!]*$)`,
    'Create a new $2 $1',
  ],
].map(([pattern = '', replacement = '', flags = 'isu']) => [createPattern(pattern, flags), replacement] as const);

const digitNames: Readonly<Record<string, string>> = {
  oh: '0',
  o: '0',
  zero: '0',
  one: '1',
  two: '2',
  three: '3',
  four: '4',
  five: '5',
  six: '6',
  seven: '7',
  eight: '8',
  nine: '9',
};
const digit = `(?:${Object.keys(digitNames).join('|')}|\\d)`;
const spokenNumber = new RegExp(
  `(?<![\\p{L}\\p{N}])(?:(?:double|triple|treble) )?${digit}(?:[ ,-]+(?:(?:double|triple|treble) )?${digit}){6,}(?![\\p{L}\\p{N}])`,
  'giu',
);

/** Writes dictated phone numbers with digits: "oh eight six double five …" becomes "08655…". */
export const withPhoneNumbers = (text: string): string =>
  text.replace(spokenNumber, (words) =>
    words
      .toLowerCase()
      .replace(/(double|triple|treble) (\w+)/g, (_, times: string, name: string) =>
        Array(times === 'double' ? 2 : 3)
          .fill(name)
          .join(' '),
      )
      .split(/[ ,-]+/)
      .map((name) => digitNames[name] ?? name)
      .join(''),
  );

/** Writes dictated email addresses: "sinead at atlantic shellfish dot ie" becomes "sinead@atlanticshellfish.ie". */
export const withEmailAddresses = (text: string): string =>
  text
    // "Sean Walsh at clonmelmills dot ie", after a new contact
    .replace(
      /^(?=\p{L}+(?: \p{L}+)? at (?:\p{L}+ ){1,3}dot (?:ie|com|eu|net|org|uk|de|info|example)[\s.!]*$)/iu,
      'the email is ',
    )
    .replace(
      /(?<=\be-?mail(?: address)?(?: is|['’]s|:)? )(?!(?:to|is|now|for|of|as|at)(?!\p{L}))(\p{L}+) (\p{L}+)(?= at (?:\p{L}+ ){1,3}dot )(?<! dot \p{L}+)/iu,
      '$1$2',
    )
    .replace(
      /(?<!\p{L})((?:\p{L}+ dot )*[\p{L}\d]+) at ((?:[\p{L}\d-]+ ){1,3})dot ((?:co dot )?(?:ie|com|eu|net|org|uk|de|info|example))(?!\p{L})/giu,
      (_, name: string, domain: string, end: string) =>
        `${name.replace(/ dot /gi, '.')}@${domain.replaceAll(' ', '')}.${end.replace(/ dot /i, '.')}`.toLowerCase(),
    );

/** Returns a plain request for what a sentence asks for. Undefined for other utterances. */
export function toDescribedRequest(text: string): string | undefined {
  for (const [findPattern, replacement] of rewrites) {
    const pattern = findPattern(text);
    if (pattern)
      return text
        .replace(pattern, replacement)
        .replace(/ {2,}/g, ' ')
        .replace(/ for an (?=for |\d|two|three|half)/, ' for ');
  }
  return undefined;
}
