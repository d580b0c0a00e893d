import { towns } from '../towns.ts';
import { valuePattern } from './sentence.ts';

/** Words that are never a part of somebody's name. */
const notInName =
  "ok|okay|yeah|closes|opens|deals|leads|tasks|to-?dos|contacts|customers|accounts|prospects|opportunities|meetings|appointments|visits|reports?|i|we|you|he|she|it|they|me|us|him|her|them|who|what|when|where|which|why|how|the|an?|my|our|your|his|their|its|this|that|these|those|some|any|all|no|not|yes|if|whether|and|or|but|so|because|to|at|in|on|for|from|with|by|about|of|until|till|before|after|as|into|is|are|was|were|am|be|been|went|has|have|had|will|would|can|could|should|must|may|might|do|does|did|don['’]t|can['’]t|won['’]t|isn['’]t|again|back|now|then|please|thanks|saying|there|here|re|regarding|instead|later|next|last|happy|merry|good|great|nice|glad|lovely|grand|see|get|know|wants?|needs?|asked|said|says|told|rang|called|phoned|signed|accepted|down|up|over|out|off|one|ones|everyone|everybody|someone|somebody|anyone|nobody|everything|anything|something|nothing";
const nameWord = `(?!(?:${notInName}|(?:i|he|she|it|we|you|they|that|there|who|what)['’]\\p{L}+)(?![\\p{L}’'-]))\\p{L}[\\p{L}’'-]*`;
const name = `${nameWord}(?: ${nameWord}){0,3}?`;
const commands =
  'remind|create|add|log|note|make|book|put|show|find|list|move|change|cancel|postpone|reschedule|push|delete|task|to-?do|reminder|call|ring|text|email|tell|ask|new(?! ross)';
const customer = `(?!(?:${notInName}|${commands})(?!\\p{L}))\\p{L}[^?,:;]{1,50}?`;

/**
 * Words that begin a sentence. After an article, only a verb distinguishes it from a thing such as "the price list".
 */
const statementStart =
  "(?:i|we|you|he|she|it|they|there|that(?=['’])|no|yes|ok|thanks?|happy|merry|congratulations|well done|good|great|grand|nice|see you|sorry|please|everything|all|get well)(?!\\p{L})|" +
  "(?:the|our|my|his|her|their|your|an?) [^?]*?(?:['’]s|[ ](?:is|are|was|were|will|has|have|had|can|came|went|left|looks?|needs?|works?|wants?|starts?|\\p{L}{3,}ed))(?!\\p{L})";
const questionStart = '(?:can|could|will|would|are|is|do|does|did|have|has|what|when|where|who|how)(?!\\p{L})';

const comingDay = `(?:${valuePattern('day', 'today')}|${valuePattern('weekday')} (?:morning|afternoon))`;
const exactDay = `(?:${valuePattern('pastDay')}|${comingDay})`;

const notInSingle =
  "deals|opportunities|leads|tasks|customers|accounts|contacts|phone|mobile|number|email|address|is|it['’]?s|are|was|were|has|have|closes|and (?:make|move|push|put|set|change|mark|bump|tell|text|remind)";
const fieldNames =
  'amount|value|revenue|budget|price|stage|status|rank|priority|(?:close|closing|due) date|subject|name|time|date|source|location|credit limit|employees|(?:win )?probability|next step|industry|website|job title';

/** Values that can be any words of a kind. */
export const patterns: Readonly<Record<string, string>> = {
  address: valuePattern('address'),
  exactAmount: valuePattern('amount'),
  exactDay,
  /** Any day that isn't over. */
  comingDay,
  pastDay: valuePattern('pastDay'),
  /** The day in "Friday morning" or "tomorrow afternoon". */
  weekday: valuePattern('weekday'),
  /** Any other day than today. */
  otherDay: `(?:${valuePattern('day')}|${valuePattern('weekday')} (?:morning|afternoon))`,
  exactTime: valuePattern('time'),
  length: valuePattern('length'),
  percentage: valuePattern('percentage'),
  phone: valuePattern('phone'),
  /** A number that is a time next to "at" or a day. */
  number: '\\d{1,2}(?:[:.]\\d\\d)?(?! ?[%€$£\\d])',
  /** A price without "thousand", as in "make it 250". */
  thousands: '\\d{2,3}(?![.,%]\\d?)',
  name,
  /** A name that doesn't begin with a command, as in "Una Power Friday 2pm". */
  person: `(?!(?:${commands}|schedule|plan|see|do|meet|free|busy)(?!\\p{L}))${name}`,
  /** A company or person. They can also be described, as in "manager of Tralee Cider". */
  customer,
  thing: '[\\p{L}\\d][^?,;:]{2,60}?',
  /** Words for a single record. Not a field, a list or a new value. */
  single: `(?!(?:${fieldNames})(?! (?:list|review|meeting|call|task|deal|one))(?!\\p{L})|(?:to|for|at|on|in|up|down|back|forward|out|off|until|till|is|was|and|${notInSingle})(?!\\p{L}))[\\p{L}\\d](?:(?! (?:${notInSingle})(?!\\p{L})|${valuePattern('amount', 'percentage')})[^?,;:]){2,60}?`,
  /** A name before "'s deal". */
  possessor: `(?!(?:${notInName}|${commands}|finished|appointment|meeting|visit|deal|lead|opportunity|account|contact)(?!\\p{L}))\\p{L}+(?: \\p{L}+)?`,
  /** The name of a task without its type, as in "order sample panels is done". */
  subject: `(?!(?:${notInName}|remind|create|add|note|new)(?!\\p{L}))(?![^?,;:]* (?:deal|opportunity|lead|meeting|visit|appointment|one)(?!\\p{L}))\\p{L}+ [^?,;:]{3,60}?`,
  /** Can't be an item of a list, unlike "the 2nd". */
  lateDay: 'the (?:1[1-9]|2\\d|3[01])(?:st|nd|rd|th)',
  /** A person or product that is added to a record. */
  addition:
    '(?!(?:(?:an?|the|another) )?(?:note|comment|task|to-?do|reminder|call|visit|meeting|appointment|deal|lead|photo|picture|file|document)s?(?!\\p{L}))[\\p{L}\\d][^?,;:]{2,60}?',
  text: '[\\p{L}\\d\\p{Co}][^?]*?',
  word: '\\p{L}+',
  colon: ':(?= )',
  anyNumber: `${valuePattern('amount')}|\\d[\\d.,]*`,
  /** The "Una's" in "Una's number". Many people leave out the apostrophe. */
  owners: "\\p{L}+['’]?s",
  /** Not "called over to", which is a visit. */
  called: 'called(?! (?:in|into|out|over|down|up|round|around|by|to)(?!\\p{L}))',
  town: towns,
  /** A new company's name, which can contain any words. */
  firm: '(?!(?:called|named|for|in)(?!\\p{L}))[\\p{L}\\d][^?,;:]{2,50}?(?<!(?<!\\p{L})(?:in|called|named))',
  /** Goods that customers want to buy, as in "a cold room" or "two doors". */
  wantedGoods:
    '(?:an?|some|the|one|two|three|four|five|six|\\d{1,2}) (?!discount|refund|price|quote|credit|deposit|meeting|visit|call)[\\p{L}][^?,]{2,40}?',
  /** The verb of a task, as in "clean the van". No other requests begin with it. */
  verb: `(?!(?:${notInName}|${commands}|meet|visit|cancel|delete|edit|push|postpone|reschedule|high|medium|low|urgent)(?!\\p{L}))\\p{L}+`,
  /** The words after the verb of a task. Can be as short as "ice" in "order ice". Isn't followed by an appointment. */
  errandText:
    '(?![^?]*(?<!\\p{L})(?:(?:block|keep) (?:it |that )?(?:out|off)|put an? (?:call|meeting|visit|appointment))(?!\\p{L}))[\\p{L}\\d\\p{Co}][^?]+?',
  /** Something to order, send or bring. Excludes "order them by date" and "order seals is done". */
  goods:
    '(?!(?:it|this|that|them|these|those|me|one|down|up|by|with|at|if|what|who|when|where|how)(?!\\p{L})|[^?]*(?<!\\p{L})(?:to (?:him|her|them|\\p{L}+) (?:that|saying)|forward|back|earlier|later|e-?mail|text|sms|message|task|reminder|note|calendar|diary|is|can|by (?:name|date|amount|value|size|price|town))(?!\\p{L}))[\\p{L}\\d\\p{Co}][^?]+?',
  /** The reason for a call. The day in "about the meeting on Friday" isn't that of the call. */
  reason:
    '[\\p{L}\\d][^?]*?\\S(?<!\\p{Co}|(?<!\\p{L})(?:meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|call|review|survey|delivery|order|quote|one|for|from|since|until|till|of|before|after)s?(?: on| at)?)',
  /** The words after a record. The first one doesn't describe the record, unlike that in "the deal in Adare". */
  remark: `(?!(?:that|saying|in|at|with|for|of|from|to|on|about|and|or|please|thanks|here|there|down|up|next|last|anyway|one|deal|opportunity|lead|task|visit|meeting|call|review|appointment)(?!\\p{L})|${exactDay})[^\\s:][^?]+`,
  /**
   * Words with a day in them, as in "with Una on Friday about the oven". Neither a question nor followed by another
   * request.
   */
  wordsWithDay: `(?=[^?]*${comingDay}[^?]*$)(?!.* (?:can|could) you )[^?]+?`,
  /** Words with a time in them. It can be a number after a day, as in "with Una Friday 10". */
  wordsWithTime: `(?!.*${valuePattern('pastDay')})(?=[^?]*(?:${valuePattern('time')}|${comingDay},? \\d|all day)[^?]*$)[^?]+?`,
  /** An entry in the diary, as in "put in a haircut". Isn't another kind of record, or a change of one. */
  plan: `(?!another|due|[^?]* to (?:the|my|our|it|that|this) |[^?]*(?<!\\p{L})(?:deal|lead|opportunity|task|to-?do|reminder|note|comment|contact|customer|account|prospect|company|report|price|quote|list|call|meeting|visit|appointment|job|follow[- ]?up)s?(?!\\p{L}))${customer}`,
  /** A word before "meeting" that isn't a type itself, as in "a site visit". */
  modifier: `(?!(?:task|to-?do|reminder|note)(?!\\p{L}))\\p{L}+`,
  /** The rest of a message. Its first word can't belong to the name before it. */
  sentence: `(?=${statementStart}|${questionStart})\\S.*?`,
  /** The same, if it can't be a question. */
  clause: `(?=${statementStart})\\S.*?`,
  /** Not the "open" in "hot open leads". */
  opens: 'opens?(?! (?:\\p{L}+ )?(?:deals|opportunities|leads|tasks|to-?dos|ones)(?!\\p{L}))',
  /** News from a call or visit, as in "she wants a quote" or "all good". */
  learned:
    "(?:(?:he|she|they|it|we)(?:['’]\\p{L}+)? |all (?:good|fine|well|grand|ok)|no (?:interest|answer|luck|reply|news|change|problems?)|happy|not (?:happy|interested|in|there)|looking for|interested|left (?:an?|him|her|them)|everything|nobody|nothing|voicemail)[^?]*?",
  /** A question, without the words before it. */
  question:
    "(?:(?:what|when|where|who|whose|which|how|why|any|anything|show|list)(?:['’]?s)?|(?:am|are|do|did|have) (?:i|we|they)|(?:is|does|has) \\p{L}+)(?!\\p{L}) ?[^?]*?",
  /** A request or question after polite words. "Could you see if" begins none. */
  wish: '(?!(?:mind|see|say|think|be|have|recommend|suggest|explain|understand|hear|speak|so|to)(?!\\p{L}))\\p{L}.*',
  /** Words before a request. They aren't a request themselves. */
  said: `(?!(?:(?:ok|okay|so|and|right|now|please|can you|could you),? )*(?:${commands}|cancel|push|postpone|reschedule|update|edit|set|mark)(?!\\p{L}))[\\p{L}\\d][^?]{3,}?`,
  /** The "on leave until Monday" in "note: Una on leave until Monday". */
  absence: '(?:on|off|away|out|back) [^?]{2,}?',
  /** The rest of a statement about a person or company before it. */
  statement: `(?:(?:['’](?:s|re|ve|ll)|is|are|was|were|has|have|had|will|wants?|needs?|said|says|told|asked|likes?|prefers?|can|can['’]t|won['’]t|could|does|doesn['’]t|only|never|always|closes?|closed|opens?|moved|changed|uses?|pays?|got|gets|accepted|refused|agreed|went|left|showed|thinks?|mentioned|confirmed|decided)(?!\\p{L}))[^?]{2,}?`,
};

/** Values that are the user's own text. */
export const freeText: ReadonlySet<string> = new Set([
  'wish',
  'learned',
  'text',
  'remark',
  'sentence',
  'clause',
  'statement',
  'absence',
  'errandText',
  'goods',
]);

/** Words for values, as phrases. */
export const vocabulary: Readonly<Record<string, string>> = {
  count: '({number}|two|three|four|five|six|seven|eight|nine|ten)',
  whose: '(his|her|their|the|{owners})',
  /** A record that the user sees in the chat. */
  shownRecord:
    '(it|this|that|they|(the|that) [{word}] [{word}] ({word}|{exactTime}) one|the (first|second|third|last))',
  amount: '[about|around|roughly|maybe] {exactAmount}',
  hour: '({exactTime}|{plainHour})',
  plainHour: '({number}|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)',
  day: '[on|by|for|due|this|next|before|in|from] {exactDay}',
  time: '[at|around|about|from|for] {hour} [(to|until|till|and|-|–) {hour}] [in the (morning|afternoon|evening)]',
  moment: '({day}, [{time}]|{time}, [{day}])',

  someone: '(him|her|them|the {role} [(at|in|of|from) {name}]|{name} [(at|from|in) {name}] [and {name}])',
  owner: '(his|her|their|the)',
  somebodyOrThing: '[the] {name}',
  it: '(it|that|this|them|those) [one]',
  /** A record that the user describes, as in "the freezer deal in Adare" or "tomorrow's visit". */
  record: "(the|my|our|{exactDay}'s) {thing}",
  /** The same, with the type at the end. */
  typedRecord: "(him|her|them|(it|there|this|that) [{type}|one]|(the|my|our|{exactDay}'s) [{thing}] {type})",
  type: '(deal|opportunity|lead|account|customer|company|contact|task|to-do|todo|reminder|{plainMeeting})',
  plainMeeting: '(meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|call|review|walk|survey)',
  aMeeting: '(a|an|another) [new] [{length}] [{modifier}] {plainMeeting}',
  /** Meetings that aren't calls. "Call" can also be a verb. */
  gatheringType:
    '[site|sales|team|business|quick|short|product|breakfast|lunch|coffee] (meeting|appointment|visit|lunch|breakfast|dinner|coffee|demo|survey)',
  meeting: '[site|sales|team|quick|short|phone|product] {plainMeeting}',

  saleType: '(lead|deal|opportunity)',
  companyType: '(customer|client|prospect|account|company)',
  /** Records without a day. */
  newType: '({saleType}|{companyType}|contact)',
  attachment:
    '(picture|photo|image|file|document|pdf|attachment|drawing|scan|pictures|photos|images|files|documents|drawings|scans)',
  requestVerb: '({contactVerb}|open|show|move|cancel|book|create)',
  moveIt: '(make|move|push) (it|that)',

  staff: '(employees|staff|people [(working|work) (there|for them)])',
  nameField: '(surname|last name|second name|first name)',
  rank: '(hot|warm|cool|cold)',
  state: '({rank}|won|lost|open|closed|overdue|done|completed|qualified|unqualified|customers|prospects|buyers)',
  priority: '((high|medium|normal|low|top) priority|urgent)',
  stageName: '(qualification|site survey|survey|proposal|negotiation)',
  stage: '{stageName} [stage]',
  field:
    '(job title|title|email|mobile|phone|number|close date|closing date|due date|amount|value|revenue|budget|price|stage|status|priority|rank|source|website|address|next step|credit limit|industry)',
  contactField: '(mobile|phone|office|email) [number|address]',
  leadingJob:
    '((maintenance|production|plant|warehouse|technical|team|shift|project) lead|lead (engineer|buyer|technician|operator|planner|fitter|electrician|chef))',
  job: '({leadingJob}|[{word}] [{word}] (manager|director|buyer|owner|engineer|supervisor|assistant|accountant|foreman|planner|chef|boss|ceo|cfo|md))',

  office: '(office|landline|reception|switchboard|main number)',
  sayingThat:
    '(saying|that says|with the text|to say|and say|to tell (him|her|them)|and tell (him|her|them)|to let (him|her|them) know|(and ask|to ask|asking) (him|her|them) to|that) [that]',
  channel: '(text|message|sms|email|mail)',
  contactVerb: '(call|ring|phone|text|message|email|visit|see|meet)',
  taskVerb:
    '(call|ring|phone|text|email|talk|speak|order|buy|send|check|get|pay|pick|bring|write|fix|ask|collect|prepare|chase|thank|renew|print|confirm|follow up|update|finish|draft|review|drop|deliver|sort|scan|look)',
  task: '{taskVerb} {text}',
  /** The beginning of a new task. */
  newTask:
    '[(i|we) (need|want)|create|add|make|set [up]|put [in|down]|pop [in]|stick [in]|take [down]|note [down]|write [down]] [a|an] [new] (task|reminder|to-do|todo|job)',
  urgency: '(high|medium|low|urgent)',
  errandVerb:
    '(talk|speak|order|buy|send|check|get|pay|pick|bring|write|fix|ask|collect|prepare|chase|thank|renew|print|confirm|follow up|update|finish|draft|review|drop|deliver|sort|scan|look|measure|book (the|a))',
  /** Chores that the app can't do itself, as in "get diesel" or "clean the van". */
  chore: '({errandVerb} {errandText}|{verb} [up|out] (the|a|an|my|our|some|his|her|their) {errandText})',
  choreOrCall: '((call|ring|phone|text|email) {errandText}|{chore})',
  laterTime: '({exactTime}|(at|around|after|before|by) {hour})',
  /** A moment at which nobody calls right away. */
  later:
    '(later [on] [{exactDay}]|in the (morning|afternoon|evening)|[first thing] [on|by|before] {otherDay}, [{laterTime}]|{laterTime}, [[on] {exactDay}])',
  sometime: '([first thing] {moment}|later [on] [{exactDay}]|in the (morning|afternoon|evening))',
  laterCall:
    '((call|ring|phone|text|message|email|give) (him|her|them|(the|my|our) {customer}|{name}) [back|again|a [quick] (call|ring|buzz|shout|bell)]|(call|ring|phone) {whom} (about|re|regarding|to) {reason}|(touch base|check in|get back|follow up|reach out|get in touch) (with|to) {customer}) {later} [(to|about|re|regarding|that|saying) {text}]',
  datedTask: '(call|ring|phone|text|email|{verb}) {errandText} {later}',
  document:
    '(quote|offer|proposal|contract|invoice|brochure|catalogue|catalog|samples|price list|prices|drawings|plans|details|figures|report|agreement|spec|specification)',
  some: '(the|a|an|another|our|my|some)',
  awaits: '(wants|needs|asked for|asked me for|is waiting (for|on)|is looking for)',
  /** Chores that users say without "remind me to". */
  errand:
    '((order|buy|pay|collect|chase [up]|prepare) {goods}|bring {some} {goods}|(take|check) {some} {goods} (by|on|for|before) {exactDay}|(update|revise) {goods} by {exactDay}|(ask {customer} (for|about)|send|pick up|sort out|draft|review|renew|print|finish|write|scan|fix (the|my|our)) {goods} {day} [{time}] [{text}]|send {name} {some} [{word}] [{word}] {document} [{goods}]|send {some} [{word}] {document} to {goods}|book {some} [{word}] (room|table|hotel|flight|taxi|car|van|train|ferry|course|truck|crane|forklift) [{goods}])',
  ahead: '({length}|(the|a|one|two|three) (day|days|night|evening|morning|week)) before',
  /** "Una's on leave", "the van needs a service" */
  news: '({name} [(at|from|in|of) {name}]|{record}) {statement}',
  nudge:
    "(don't forget|don't let me forget|make sure [that] i don't forget|be reminded|remember me|(ping|nudge|buzz|alert|prompt|poke|notify) me)",
  aTask: '(a|an|another) [new] (task|reminder|to-do|todo)',
  onMyList: '(to|on|onto) (my|the) [to-do] (list|tasks)',
  /** Events on holidays, as in "the Christmas party" */
  event: '(party|lunch|dinner|market|fair|cards|hampers)',
  must: "([i|we|i've|we've|i'll|i'm] [still|also|really] [got|supposed] (need to|have to|must|should|gotta|got to|supposed to)|(i've|we've) [still] to)",

  /** Visits and meetings that users report. */
  seen: "[i|we|i've|we've|i was|we were|i'm] [just] (visited|met|saw|no show at|nobody at|left|finished [up] (with|at)|dropped [off|in|into|out|over] [to|at]|popped in [to]|[got] back from|called (in|out|over|down|up|round) [to]|(was|were) [in|out|over] (with|at|in)|been [in|out|over] (to|with|at|in)|went to|[have] (come|came) out of [(a|the) {plainMeeting} (with|at)]|had [a|an] [{word}] {plainMeeting} with)",
  visited: '{seen} {customer}',
  hadMeeting: "[i|we|i've|we've] [just] had [a|an] [quick|short|long|good] {plainMeeting} with",
  spokenTo:
    "[i|we|i've|we've|i was|we were|i'm] [just] ([got] off the phone (to|with)|tried [to (call|ring|phone)|calling|ringing|phoning]|was (talking|speaking) (to|with)|(spoke|spoken|talked|talking|speaking|chatted) (to|with)|rang|phoned|{called}|left [a] (message|voicemail) (for|with)|(had|got|took) [a] [{word}] [{word}] (chat|call|word|conversation) (with|from))",
  pastTime: '([this|earlier|just now] [{pastDay}|{exactDay}] [{time}]|earlier|just now)',
  /** "Una Power rang on Tuesday" */
  incomingCall: '{customer} [just] (rang|phoned|called|was on) [me|us] [back|in|again|earlier|just now] [{moment}]',
  email: "[i|we|i've|we've] [just] (emailed|sent {name} an email|got an email from|email from) {text}",
  about: '(about|looking for|while) {text}',
  showed: '(showed|gave|brought|met) (me|us)',
  rang: '(rang|phoned|called|texted)',
  went: '(went|was) [very|really] (well|great|good|grand|fine|ok|badly|bad|terrible|brilliant)',
  log: '(log|record|register|write up|write)',
  logIt:
    '(log (it|that|this) [visit|call|meeting|chat] [up|down|in]|log the (visit|call|meeting|chat)|(put|write) (it|that|this) [up|down] in a [visit|call] report)',
  addIt: '(write|put|log|note|enter|record|add|save) (it|that|this|him|her|them) [up|down|in]',
  call: '(it|that|this|the call|that call|this call)',
  gathering: '[the|my|our] (meeting|visit|demo|lunch|appointment)',
  reportType: '(call|visit|email)',
  preposition: '(with|at|to|in|on|for)',
  prepositions: '(for|on|about|with|from|at|to)',
  determiner: '(a|an|the|my|our|that|this)',
  nextRequest: '(and|then) (remind|create|add|put|book|set|schedule|make) {text}',
  noteIt:
    '((put|write|jot|note|take) (that|it|this) down|make a note [of (that|it|this)]|note (that|it)|(put|add|stick) (that|it|this) (in|on|to) (the|his|her|their|my) (notes|file)|(add|put|save) (that|it|this) [in|down] as a note)',
  create:
    '(create|add|make|log|book|schedule|plan|arrange|organize|remind|set|put|write|note|call|ring|phone|text|email|message|send|tell|ask|move|change|update|cancel|push|mark|reschedule|see|visit|meet) {text}',
  addNote:
    '(add|make|create|put|write|take|leave|drop|stick|pop|save|record) [in|down] (a|another|this) [quick|short] (note|comment) [in|down]',
  /** News that is worth a note, as in "Una Power is on leave until Monday". */
  fact: '((is|are|will be|was) [now] (closed|open|away|off|on leave|on holiday|on holidays|retiring|moving|allergic|busy|sick|late|vegetarian|leaving) [{text}]|(prefers|prefer|likes|like|only|never|always|closes|close|{opens}|pays|pay|uses|use|told|mentioned|confirmed|decided|thinks|hates) {text})',
  habit: '(prefer|prefers|like|likes|hate|hates|only|never|always|close|closes|{opens}|pay|pays) {text}',
  /** Opinions of customers about a quote or delivery. */
  opinion:
    '(asked for|complained about|is worried about|is happy with|is unhappy with|agreed to|accepted|refused|turned down)',
  /** When an appointment starts, and more about it. */
  start: '({startDay}, [{startTime}]|{startTime}, [{startDay}]) [{length}] [(about|in|at|to|with) {text}]',
  startDay: '[on|for] {comingDay} [[on] {comingDay}]',
  startTime:
    '([at|for|around|from] ({exactTime}|{number})|(at|for|around|from) {hour}) [(to|until|till|-|–) {hour}]|(before|after|at) lunch',
  dayAndTime: '({startDay}, {startTime}|{startTime}, {startDay})',
  place: '(in|at) {customer}',
  dayOff: '(off [sick]|[on|annual] leave|[on] (holiday|holidays)|[a] day off)',
  away: '({dayOff}|away|busy|unavailable|out [of [the] office])',
  privateEvent:
    '[the|my|a] (dentist|doctor|gp|physio|haircut|barber|hairdresser|gym|training|workshop|course|conference|interview|funeral|wedding|flight|exam|nct|car service)',
  diary: '(in|into|on|to) (my|the) (diary|calendar|book)',

  /** Rewordings */
  changeRequest:
    '((move|push|reschedule|postpone|cancel|change|update|edit) {text}|(close|mark|complete) the (task|deal|lead) {text})',
  creating: "[i have|we have|i've|we've] [create|add|open|save|put in|set up|register|a|an] [a|an] [new|potential]",
  county: '(co|county) {word}',
  details: '((phone|their|contact|they|in|email|it|industry|{phone}) {text}|{phone})',
  callOrVisit: '(call|visit|meeting)',
  dated: '(call|visit|meeting|task|reminder|lead|deal)',
  channelVerb: '(text|tell|message|email|call|ring|phone)',
  pronoun: '(him|her|them)',
  excuse: '(answering|there|in|sick|away|busy|answer|reply|luck|on leave)',
  contacting: '(text|tell|message|email|call|ring|phone) {someone} [{text}]',

  /** Questions */
  ask: '(what time|when|where|who|what|how long|how much)',
  askIs: "(what time's|when's|where's|who's|what's|how long's)",
  /** The beginning of a question for a list. */
  askFor:
    '((show|give|find|list|get) [me] [a list of] [all] [the|my|our]|which|what|any|how many|is there any|are there any|{haveWe} any|i (need|want) a list of|[all] (the|my|our)|all)',
  myQuestion: '[what|who|when|where] (am|are|do|did|have) (i|we) {thing}',
  haveWe: '(do (i|we) have|have (i|we)) [still] [got]',
  we: '(i|we)',
  my: '(my|our|the)',
  howMany: '(what|how much|(which|how many) [deals])',
  /** Something that has a customer. */
  work: '(deal|job|opportunity|lead|meeting|visit|appointment|review|task)',
  heOrShe: '(he|she)',
  whom: '(him|her|them|{customer})',
  /** A company, a person, or something else that the user wants to know about. */
  topic: '({record}|{customer})',
  records:
    '[open|hot|warm|overdue|new] (deals|opportunities|leads|tasks|customers|accounts|prospects|contacts|meetings|appointments|visits)',
  customers: '[{askFor}] [{word}] (accounts|customers|clients|companies|prospects)',
  at: '(in|at|with|near|around|close to)',
  period: '[so far] [on|in|for|from|since|before|after|until|by|over|during] ({exactDay}|the weekend)',
  age: '({word}|{number}) (days|weeks|months|years|day|week|month|year)',
  plannedMeeting: '(the|my|our) [{word}] [{word}] {plainMeeting}',
  pastMeeting: '(the|my|our) [last] (visit|meeting|call|appointment)',
  partOfDay: '(morning|afternoon|evening)',
  monthName: '(january|february|march|april|may|june|july|august|september|october|november|december)',
  position: '(first|second|third|last|next)',
  size: '(biggest|largest|highest|smallest|lowest|best|newest|oldest|latest|last)',
  busyOrFree: '(free|busy|off)',
  see: '(see|meet|visit|call|contact|talk to|speak to)',
  /** "When was I last at Tralee Cider" */
  met: '(spoke|talked|chatted|saw|met|visited|called|rang|contacted|in|at|with) [to|with|in|at]',
  dropIn: '(see|visit|meet|call on|(drop|call|pop) in (on|to)|drop into)',
  haveNot: "(i|we) haven't",
  notSeen:
    "(haven't [i|we]|have [i|we] not) (seen|met|visited|called|contacted|spoken to|talked to|been to|heard from)",
  contactDetail: '[{word}] (number|email|address|phone|mobile)',
  leadSource: '(website|web|trade fair|fair|trade show|show|partner|partners|campaign|referral|referrals)',
  department:
    '(plant|production|quality|maintenance|warehouse|purchasing|buying|finance|operations|logistics|sales|engineering|bakery|mill|general|managing)',
  role: '([{department}] (manager|director|buyer|engineer|owner|supervisor|chef|accountant|foreman)|head of {word}|{leadingJob})',
  roles: '[{department}] (managers|directors|buyers|engineers|supervisors)',

  /** Changes */
  the: "[all] (the|my|our|that|this|their|{exactDay}'s|{possessor}'s)",
  /** A record that can also be described by its time, as in "my 2 o'clock". */
  item: '{the} ({exactTime} [one|{exactDay}]|[{exactTime}] {single} [one])',
  deal: '{the} [{single}] (deal|opportunity) [(in|at|with|for|from|on) {single}]',
  lead: '{the} [{single}] (lead|one) [(in|at|with|for|from) {single}]',
  taskRecord: '{the} [{single}] (task|to-do|todo|reminder|one) [(to|for|about|with) {single}]',
  meetingRecord: '{the} [{single}] {plainMeeting} [(in|at|with|for|on) {single}] [[on] {exactDay}]',
  salesRecord:
    '{the} [{single}] (deal|opportunity|lead|account|customer|contact|order|contract) [(in|at|with|for|from) {single}]',
  everything: "(everything|them all|both|them both|all of them|all {exactDay}'s|all) [{thing}]",
  /** An appointment that is only described by its time. */
  timeSlot: '({the}|{exactDay}) {exactTime} [{exactDay}]',
  /** An item of the last answer. */
  listed: '(first|second|third|fourth|fifth|sixth|last) one',
  where: '(in|at|with|for) {single}',
  ourPlace: '(the|my|our|his|her|their) {thing}',
  its: '[and|also] (the|its|his|her|their)',
  have: "[i|we|they|he|she|i've|we've|they've|he's|she's] [just|finally|already]",
  change:
    '(put|make|set|change|update|switch|turn|mark|adjust|move|push|shift|slide|reschedule|postpone|delay|bring|bump|raise|increase|lower|reduce|drop|cut|knock|start|{have} (moved|pushed|postponed|delayed|brought|bumped|raised|increased|lowered|reduced|dropped|cut|knocked|put|set|changed))',
  /** Verbs for other dates and times. Others can also begin a new task, as in "update the price list on Monday". */
  reschedule:
    '(move|push|shift|slide|reschedule|postpone|delay|change|bring|put|stick|set|make|bump|{have} (moved|pushed|postponed|delayed|brought|changed|put))',
  until: '[up|out|back|forward|over|off] (to|until|till|into)',
  /** "They knocked it down to 35k", "move it back until Monday" */
  to: '[up|down|out|back|forward|over|off|in] [to|at|as|for|until|till|into|on|by] [due]',
  /** "It's now up to 50k" */
  is: '(is|are|was|should be|has to be|must be|will be|has|went|moved|slipped) [now|only|just] [going|gone|moved|changed|been] [up|down|out|back] [to|at|on|in|worth]',
  isNow:
    '((is|are|was|has) (now|[now] [been] (moved|pushed|brought|changed|postponed|delayed|gone))|should be|has to be|must be|will be|moved|slipped|went) [up|out|back|forward] [to|at|on|until|till|in]',
  itIs: "(it's|that's|it was|it should be|it has|it went|it'll be) [now|only|just] [gone|moved|changed|been] [up|down|out|back] [to|at|on|in|worth]",
  sameTime: '[instead|[at] [the] same time|in the end]',
  no: '[no|nope|sorry|actually|oh|oops|wait|hmm], [no|nope|sorry|actually|oh|oops|wait|hmm],',
  done: '(done|finished|completed|complete|sorted|taken care of)',
  handled: '({done}|sent|ordered|booked|paid|fixed|printed|collected|posted|returned|updated|prepared|delivered)',
  result: '(won|lost)',
  tickItOff: '(tick|cross|check|strike|mark|take|close) (it|that|this) [one] [off|out|as] [done]',
  price: '({amount}|{thousands})',
  priceOf: '[[the] (price|amount|value|budget) (of|on|for)]',
  /** "Half an hour later", "back by two weeks" */
  shift:
    '[by] ({length}|(half an|a|an|one|two|three|four|{number}) (minute|minutes|hour|hours|day|days|week|weeks|month|months))',
  unit: '(day|week|month|hour)',
  longer: '(longer|shorter|later|earlier)',
  fieldValue:
    '[the] ({price}|{percentage}|{moment}|{stageName}|{rank}|high|medium|normal|low|top|urgent|won|lost|open|qualified|unqualified|retired|rejected)',
  contactValue: '({phone}|{address})',
  customerType: '(customer|prospect)',
  remotePlace: '(online|on teams|on zoom|over zoom|over teams|remote)',
  visitType: '(site visit|demo|call|meeting)',
  someoneElse: '(someone else|somebody else|a competitor|another (company|crowd|supplier))',
  meal: '(lunch|breakfast|dinner|coffee)',
  origin:
    "[it|that|they|he|she|it's|that's|they're|he's|she's|it was|the source is|source is|source] [came] (from|through|via|off) [the|our|a]",
};
