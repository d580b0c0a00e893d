import { companyNames } from './companyNames.ts';
import { isPlainQuestion, toPlainQuestion } from './plainQuestions.ts';
import { toPlainRequest } from './plainRequests.ts';
import type { JsonObject } from './route.ts';
import { correctSpelling } from './spelling.ts';
import { amountWords, measureWords, percentageWords, readAmount, unitPriceWords } from './spokenAmounts.ts';
import {
  dayInWeekWords,
  dayWords,
  durationWords,
  endTimeWords,
  holidayWords,
  hourAfterDayWords,
  hourLimitWords,
  lengthWords,
  mealTimeWords,
  questionPeriodWords,
  readDay,
  readDuration,
  readReferredDay,
  readTime,
  referredDayWords,
  repeatedDayWords,
  type Span,
  shiftWords,
  timeWords,
  UserTime,
} from './spokenTimes.ts';
import { pastVerbs, remarkPattern, statementPattern } from './statements.ts';

/** For each value, a pattern of the words that stand for it. */
type Words = Readonly<Record<string, string>>;

const objects: Words = {
  accounts:
    "(?<!\\b(?:whose|(?:is|[’']?s|works?|working) in) )accounts?|prospects?|(?<!next )(?:customers?|clients?)|compan(?:y|ies)|who(?= (?:(?:have|did)n['’]?t (?:i|we)|have (?:i|we) not)\\b)",
  contacts:
    'contacts|who else(?= (?:is|are)\\b)|(?<!\\b(?:no|in) )contact(?! (?:is|will be|lens(?:es)?)\\b)|(?<!\\d )people|persons?|(?<=\\b(?:the|that|a) )(?:(?:wo)?man|lady|guy)|(?<=\\b(?:the|that) [\\p{L}’-]+ )(?:man|woman|lady|guy|fella|fellow|lad)',
  // In "who do I deal with there", it's a verb.
  opportunities:
    'opportunit(?:y|ies)|(?<!\\b(?:i|we|to) )deals?|' +
    // "How much is the freezer job worth", but not "her job" or "a job for Gerard"
    "(?<=\\b(?:the|that|this|our) (?:(?!(?:first|next|last|only|other|same|new)\\b)[\\p{L}’'-]+ ){1,4})jobs?(?! title)",
  leads: '(?:sales )?leads?',
  tasks:
    'tasks?|to[- ]?do list|to-?dos?|(?<=\\b(?:an?|another) )reminder(?= (?:for|about) the\\b)|(?<=\\bmake (?:an?|me an?) )note(?= to\\b)|(?<=^what\\b.*)to do|(?<=\\bwhat .*)to (?:finish|complete|get done)',
  callReports:
    '(?:call|e-?mail) reports?|visit reports?|(?<=\\blog (?:a|an|the|my|another)\\s+)calls?|(?<!\\bteam )calls(?! (?:to make|(?:i|we) (?:have|need))\\b)|call(?=.*\\blog (?:it|that|this)\\b)|(?<=^(?:who |what )?(?:did|have) (?:i|we) (?:ever |already |just )?)(?:call|ring|phone)(?:ed)?',
  appointments:
    // "What time is the team call on Friday?"
    '(?<=\\bteam )calls?|(?<=\\b(?:my|the)\\s{5,})call(?=\\s{4}|[\\s?.!]*$)|(?<=^(?:when|what time|where|how long)\\b.* (?:the|my|our) (?:[\\p{L}-]+ ){0,2})call|' +
    "calls(?= to make\\b)|(?<=^(?:and )?(?:do i have|have i(?: got)?|is there) (?:an?|any) )calls?|appointments?|meetings?(?! rooms?\\b)|(?<!\\b(?:not|(?:have|did|do)n['’]?t|(?:i|we) (?:could|can|should|might)) |\\b(?:which|how many)\\s{5,}(?:did|have|do|should) i )visits?|" +
    '(?<=\\b(?:create|add|schedule|set|book|plan|arrange|set up|put in) (?:an?|the|another) (?:[\\p{L}-]+ ){0,2})calls?|(?<=\\bcreate an? )(?:lunch|coffee|breakfast|dinner|demo)|(?<=next )(?:customer|client)|(?<=^\\W*(?:create|book|schedule|plan|arrange|add|set up|put in) (?:an?|the|another) (?:[\\p{L}-]+ ){0,2})(?:talk|review|survey|training|presentation|workshop|catch-?up|inspection)',
  pipeline: 'pipeline',
};

/** Words that imply a type without naming it, as in "what closes this month". */
const implied: Words = {
  tasks:
    "(?:any|some)thing(?= (?:overdue|late|urgent|important)\\b)|(?<=(?:overdue|priority) )(?:stuff|things)|due(?! to close\\b)|remind me(?! (?:what|which|who|where|how (?:many|much)|when(?:['’]s| is| was| does| do| did))\\b)|reminder|(?:remember|forget)(?= to\\b)|what(?:['’]?s| is)(?= (?:overdue|urgent|important)\\b)",
  callReports: '(?<=\\boff the )phone|(?:spoke|spoken|talked|rang|phoned)(?=.*\\blog (?:it|that|this)\\b)',
  contacts:
    "who(?:['’]?s| is| are)(?= who\\b| the (?:[\\p{L}-]+ ){1,4}(?:at|in|for|of|there)\\b)|know any(?:one|body)|who (?:else )?works|who (?:else )?(?:do|am|are) (?:i|we) (?:know|talk(?:ing)? to|speak(?:ing)? to|deal(?:ing)? with|ask for|call)|(?<!\\b(?:see|seeing|meet|meeting|visit|visiting) )(?:any|some|every)(?:one|body)(?: else)?(?= (?:at|from|in|near|around)\\b)",
  leads: '(?<=^(?:what|anything|how many) (?:has |have )?)(?:came|come) in(?! on\\b)',
  opportunities:
    "(?<=\\b(?:what|anything|something)(?:['’]?s| is)? )open(?= (?:with|for|at|there)\\b)|" +
    '(?<!\\b(?:did|have) (?:i|we) (?:ever )?)sell(?:ing)?(?= to\\b)|clos(?:e|es|ing)|closing soon|(?:i|we)(?= (?:ever |just |have |already )*(?:win|won|lose|lost|sell|sold)\\b)',
  appointments:
    // The "my" in "push my 2 o'clock to 3". The time has been replaced with spaces.
    '(?<=^\\s*(?:move|push|shift|bring|reschedule|postpone|change|cancel) )(?:my|the)(?=\\s{4})|' +
    // "Do I have anything with Una coming up"
    '(?<=\\b(?:have i|i have|i got|i) )anything(?= (?:with|at|in|near)\\b)|' +
    // "Am I in Cork tomorrow", "are we there next week"
    '(?<=\\b(?:am|are|will) )(?:i|we)(?= (?:be )?(?:back )?(?:there|in|at|with)\\b)|' +
    "agenda|calendar|plate|(?<=\\b(?:any|a) )(?:gaps?|slots?|free time)|(?<=\\bon the )cards|(?<=\\bi have )time|(?<=\\b(?:am i|are we|is it) )(?:free|busy|available|away)|(?<=^is\\b.* |^\\s*)free(?=(?: on| from| at| after| before| until| between)?[\\s?.!\\d]*$)|(?<=\\bmy )plans?|(?<=\\b(?:do|will|am) i )(?:see(?:ing)?|meeting|visit(?:ing)?)|(?<=\\bdid (?:i|we) )see|(?<=\\bhave (?:i|we) )(?:seen|met|visited)|meet|schedule|diary|demo|lunch|breakfast|dinner|coffee|(?:move|reschedule|postpone)(?! (?:it|this|that|them|the (?:first|second|third|fourth|fifth|last)(?= to\\b)|(?:\\p{L}+ ){1,5}one)\\b)|what(?:['’]?s| is)?(?: up| on)?(?= next)|(?:when|where)(?= (?:do|will|am|are) (?:i|we)\\b.* (?:next|back)\\b)|(?:what|anything|something)(?! have (?:they|he|she)\\b)(?: (?:do|did|have|else|is|am)|['’]s)*(?: (?:i|on|got|have|planned|up))+",
};

const children: Words = {
  Note: '(?<!\\band )notes?',
  Attachment: 'attachments?|files?|documents?|pictures?|photos?|pdfs?',
  Address: 'address(?:es)?|directions',
  ActivityObjectives: 'objectives?|goals?',
  ActivityAssignee: 'colleagues?',
};

const plurals =
  'accounts|prospects|customers|clients|companies|contacts|people|opportunities|deals|leads|tasks|to-?dos|reports|appointments|meetings|visits';

/** Words that refer to a record in the chat. */
const record =
  '(?:it|this|that|they|(?:the|that)(?: [\\p{L}’-]+){1,3} one|the\\s{4,}one|the (?:first|second|third|last)(?=[\\s?.!]*$))';

const fields: Words = {
  Reason: `why (?:did|have) (?:i|we) (?:lose|lost|win|won|get|got)(?= (?:${record}|the|this|that|our)\\b)|why(?= (?:was|is) (?:${record}|the .{3,50}) (?:won|lost|retired|rejected)\\b)|(?<=\\b(?:the|what) )reason`,
  // Comes first, because "due" is still in "when is it due" then.
  StartDate:
    "start(?: date| time)?|(?:what|which) (?:day|date)(?=[\\s?.!]*$| (?:is|was) (?:it|that)\\b)|what time(?= (?:are we|am i) meeting[\\s?]*$)|what time(?!.*\\b(?:finish|end|over|done|finished)\\b)(?=(?: is| was|['’]s| does)? (?:it|this|that|the \\w+ (?:one|meeting))\\b|[\\s?]*$)|when(?=(?: (?:it|that) is)?[\\s?.!]*$)|when(?:['’]?s| is| was)(?=\\s*(?:it|this|that|the \\w+ one|the (?:first|second|third|last))?(?: now)?[\\s?.!]*$)",
  EndDate: `end (?:date|time)|how long(?= (?:is|was|does|will) (?:${record}|(?:the|my|our) .*(?:meeting|visit|call|appointment|lunch|demo))\\b)|(?<=\\b(?:when|what time) (?:does|will) ${record} )(?:finish|end)|(?<=\\b(?:when|what time)(?: is|['’]?s) ${record} )(?:over|done|finished)`,
  MobileNumber: '(?:mob(?:ile)?|cell)(?: (?:number|phone|no))?',
  PhoneNumber:
    '(?<!\\bon (?:her|his|their) )(?:(?:office|work|landline|direct) (?:phone |tele)?(?:number|phone)|landline)|' +
    '(?<!\\b(?:off|on) the )(?:tele)?phone(?: number)?|(?:(?<=(?:her|his|their|the|s) )number|number(?= (?:of|for) ))(?! of [\\p{L}\\s-]{0,40}(?:' +
    plurals +
    ')\\b)|(?<=^(?:and )?(?:the )?)number(?=[\\s?.!]*$)',
  EmailAddress: 'e-?mail address|(?<=(?:her|his|their|the|s) )e-?mail|e-?mail(?= ?\\?)',
  CloseDate:
    "close date|closing date|(?<=when(?:[’']?s| is) (?:it|this|that) )(?:closing|(?:due|supposed|meant|expected|going|likely) to close)|(?<=when (?:does|will|do|did) .*)close(?=[\\s?.!]*$)",
  DueDate: `due date|(?<=when(?: is| was|.s) (?:${record}|the .{3,40}) )due`,
  JobTitle:
    'job title|(?<=\\b(?:her|his|their|s) )title|(?<=\\b(?:her|his|their|s) )job|(?<=^(?:and )?(?:what(?:.?s| is) )?(?!(?:the|that|this|our|my)\\b)\\p{L}+s )job(?=[\\s?.!]*$)|(?<=what do(?:es)? (?:she|he|they) )do',
  Amount: `(?<!\\s\\s)(?:amount|revenue|budget|value|price(?= (?:of|for)\\b))(?! (?:of )?(?:\\s|more|less|over|under|above|below|at|up|between|exactly|around|about|greater|higher|bigger|[€$£\\d]))|worth(?! (?:\\s|more|less|over|under|above|below|at|up|between|[€$£\\d]))|how much(?= (?:is|are|was|were) ${record}\\b| did (?:i|we) get for (?:it|that)\\b|[\\s?.!]*$)`,
  LastMeeting:
    '(?<=^(?:(?:when|what|who|how|and|our|my|the|their|was|is|s|show|me|at|in|did|happened)\\W+)*)last (?:visit|meeting)(?= (?:with|to|at)\\b|[\\s?.!]*$)|(?<=when (?:did|was) (?:i|we) )last (?:see|saw|me?et|visit(?:ed)?|(?:out )?there|at|with|in)',
  LastContact:
    'last contact|(?<=when (?:did|was) (?:i|we) )last (?:call(?:ed)?|rang|contact(?:ed)?|(?:talk(?:ed)?|chatted|speak|spoke)(?: to| with)?|hear from)',
  WinProbability:
    'win probability|(?<=(?:\\b(?:the|its)|s) )probability(?= (?:of|to)\\b|[\\s?.!]*$)|(?<!\\b(?:by|any) )chances?(?: of (?:winning|getting|landing|closing)| (?:i|we|it)(?:.ll| will) (?:win|get|close))?|how likely',
  Description: `description|(?<=\\bwhat(?:['’]?s| is| was) (?:${record}|the (?:\\p{L}+ )?(?:meeting|visit|call|appointment)) )about(?=[\\s?.!]*$)`,
  Stage: 'stage',
  Status:
    'status|(?<=\\bis (?:it|this|that) (?:still |already )?)(?:done|finished|complete|won|lost|open|closed|qualified)|(?<=\\bdid (?:we|i) )(?:win|get|lose|land)(?= (?:it|that|this)[\\s?.!]*$)',
  Priority: 'priority',
  Rank: 'rank|rating|(?<=^is (?:it|this|that) (?:still )?(?:an? )?)(?:hot|warm|cool|cold)(?=(?: one| lead)?[\\s?.!]*$)',
  Source: 'source',
  Website: '(?<!\\b(?:from|via|through) (?:(?:the|our) )?)(?:web ?site|homepage)',
  Owner:
    'owner|(?<=who )(?:owns|looks after|manages|handles)|(?<=who(?:.s| is) )(?:running|organi[sz]ing|hosting|responsible for|in charge of|looking after)',
  Created: `creation date|(?<=\\bwhen was (?:${record}|the .{3,40}) )created`,
  NextStep: 'next steps?',
  Employees:
    'how many (?:employees|staff|people (?:work|are working)\\b(?= (?:in|at|for|there)\\b))|(?:number of )?(?:employees|staff)(?= (?:of|at|in)\\b|[\\s?.!]*$)',
  CreditLimit: 'credit limit(?! (?:one\\b|over|above|under|below|of [€$£\\d]|more|less|\\s))',
  Name: '(?<=\\bchange the )name(?= of\\b)',
  FirstName: '(?<=^(?:change|set|correct|update) [^?,]{2,40} )first name',
  LastName: '(?<=^(?:change|set|correct|update) [^?,]{2,40} )(?:last name|surname|second name)',
  Subject: 'subject',
  Location: `location|place|where(?= (?:am i|are we) (?:meeting|going)(?: (?:him|her|them))?[\\s?.!]*$)|where(?=(?: is|.s| was| are) (?:${record}\\b|(?:he|she) (?:based|located)\\b)|(?: (?:it|that) is)?[\\s?.!]*$)`,
  Contact: `(?:main|primary) contact|with whom|decision maker|who (?:decides|(?:is|s) (?:coming|attending|deciding|going)|was there|will be there)(?: to (?:it|that))?(?=[\\s?.!]*$)|(?<=who['’]s )(?:coming|attending|deciding)(?=[\\s?.!]*$)|who(?=(?:(?: is|.s| was) (?:${record}|the (?:lead|deal|opportunity|meeting|appointment|visit|task)))? (?:with|for)\\b| (?:am i|will i be) (?:meeting|seeing|visiting)(?: there| then)? ?[?.!]*$)`,
  Account: 'where(?= do(?:es)? .{2,40} work\\b)|who(?= do(?:es)? .{2,40} work for\\b)',
  City: 'town|(?<!\\b(?:in|from|around|near) \\p{L}+ )city',
  // Companies have an industry, and people a job.
  Occupation: '(?<=^what does (?!(?:it|this|that|she|he)\\b)[^,]{2,40} )(?:do|make|produce)(?=[\\s?.!]*$)',
  Industry: 'industry|(?:what|which) (?:kind|type|sort|line) of (?:business|company|industry)|what business(?= are)',
  Type: 'type|what kind(?= of)',
};

/**
 * Words without a meaning of their own, such as articles, pronouns, auxiliaries and polite words. They can be dropped
 * anywhere.
 */
const functionWords =
  '(?<=^.*\\bhow many\\b.* )(?:in total|altogether|overall|in all)|' +
  // "I'm heading to Cork, which accounts are there"
  "(?<=\\b(?:i|we)(?:['’]?(?:m|re)| am| are) )\\p{L}+ing|" +
  // The "next" in "when am I next seeing Una" has been replaced with spaces.
  '(?<=\\b(?:am i|are we)\\s+)(?:seeing|meeting|visiting)|' +
  "(?<=^\\W*)(?:read(?= (?:me|out)\\b)|go(?= to\\b))|(?<=^)may(?= i\\b)|(?<=\\bmay i )ask|(?:that|there)s|im|ive|(?:i|you|we|they|it|who|what|that|there)['’](?:ve|re|ll|d|m)|" +
  "past(?=\\s{5,}(?:to|with|at|in|for)\\b)|very(?= much)|(?<=\\bthanks a )lot|first thing|(?<=\\b(?:how|who|what|where|when)['’])d|" +
  'instead(?= (?:show|list|find|open|tell|give)\\b)|(?<=\\b(?:any|what|which|the) )other(?=\\s+)|happening|news|update(?= (?:on|about)\\b)|count|number|looking|based|co(?=\\.)|ah|oh|howya|well|love|mind|showing|sector|crowd|what time|around|near|area|region|county|' +
  've|yeah|yet|exactly|time(?= of (?:my|our|the)\\b)|city|whose|listen|exists?|wonder|know|check(?= (?:if|whether|for|what|when|that|my|the|our|his|her|is|are)\\b)|think(?= (?:there|that|i|we|it)\\b)|' +
  'wondering|whether|idea|located|situated|possible|possibly|kindly|curious|mr|mister|mrs|missus|ms|miss|dr|fella|fellow|lads?|lass|bloke|chap|girl|got|gimme|gotta|anything|anywhere|somewhere|anyone|anybody|something|someone|somebody|everything|quick|quickly|maybe|also|too|as|if|so|ok|okay|right|' +
  '(?:expect(?:ed)?|hope|hoping|plan|likely|going|supposed) to(?= close\\b|\\s{4})|info(?:rmation)?|details|page|profile|off(?= to\\b)|hang on|hold on|take|let|lets|us|our|been|were|will|should|must|here|please|show|find|get|give|see|put|list|open|tell|display|search|look|for|between|me|my|the|an?|all|any|some|of|to|in|on|at|with|from|about|' +
  'is|are|am|was|do|does|did|have|has|i|we|you|it|that|this|they|which|what|who|whom|whoever|when|where|how|much|many|and|or|up|named|called|saying|every|each|' +
  '(?:daily|weekly|monthly)(?= (?:tasks?|to-?dos?|reminders?)\\b)|her|his|their|its|him|them|she|he|s|need|want|would|like|can|could|there|be|now|next|current|one|ones|only|just|those|these|then|smart|' +
  '(?<=^\\W*)plan(?= an? )|mean|meant|entitled|titled|yes|but|hmm|hello|hi|hey|actually|wait|thanks?|thank you|good (?:morning|afternoon|evening|day)|morning|bye|goodbye|sorry|great|fine|(?<=^(?:\\W*\\p{L}+){0,2}[.,!]? ?)cool(?=[.,!]|$)|' +
  // As an answer or correction: "no, Friday"
  '(?<=^\\W*(?:(?:ah|oh|but|and|hmm|yes)\\W+)?)no(?=\\W*$|\\s*[,.!;–-]|\\s+(?:not?|i|wait|sorry|actually|the|make|it|that|just|only|hang|hold|on|to)\\b)';

const negations =
  "no|not|never|without|except|excluding|dont|didnt|cant|wont|isnt|havent|hasnt|arent|werent|wasnt|(?:do|does|did|is|are|was|were|has|have|ca|wo|could|would|should)n['’]t|cannot";

/** Words that take something back, as in "no deal with them after all". */
const reversals = 'after all|any ?more|no longer|instead(?! (?:show|list|find|open|tell|give)\\b)';

/**
 * Words that aren't names, but can change the meaning of a request, such as "back", "late" or "ring". Requests that
 * don't use them must mention them, or ask what the user wants.
 */
const meaningfulWords =
  `${negations}|${reversals}|rather|` +
  'date|besides|apart from|nobody(?=.s| has)|outside(?: of)?|in touch|over|ever|reached|way|down|thing|nearby|within|so far|last(?= (?:contacted|visited|seen|met|called))|more|through|per|busy|stuff|car|longer|shorter|sharp|re|regarding|' +
  'else|day|back|forward|off|out|earlier|later|still|already|again|another|late|related|left|remaining|overdue|due|starting|' +
  'amount|revenue|budget|value|worth|euros?|percent|per cent|probability|compared?|comparison|versus|vs|total|sum|altogether|overall|average|' +
  'diary|calendar|agenda|contact(?:ed|ing)?|taking|visit|scheduled|planned|talk(?:ed)?|speak|dial|arrange|coming|push|shift|bring|pull|delay|go|going|created|added|entered|came|come|met|saw|seen|made|spoke|spoken|visited|' +
  'jot|write|bell|shout|create|add|new|make|log|set|book(?:ed)?|schedule|remind|call|phone|ring|text|e-?mail|mail|send|edit|change|update|move|reschedule|postpone|mark|complete|finish|rename|work|attach|delete|remove|undo|revert|' +
  'closes?|closing|chatting|chatted|leaving|moved|slipped|pushed|postponed|rescheduled|sms|messages?';

const stopwords = `${functionWords}|${meaningfulWords}`;

const datedWords = 'created|added|entered|came|new|closes?|closing';
const contactWords =
  'last (?:contacted|visited|seen|met|called)|call(?:ed)?|phone|ring|talk(?:ed)?|speak|spoken?|contact(?:ed|ing)?|met|saw|seen|visit(?:ed)?|in touch|chatt(?:ed|ing)';
/** Words that a list of this type already answers, as in "meetings scheduled for today". */
const wordsInLists: Words = {
  appointments: `${contactWords}|busy|back|day|diary|calendar|agenda|scheduled?|planned|coming|come|go|going|taking|starting|finish|book(?:ed)?|set|arrange|ma[dk]e|work`,
  tasks: 'complete|finish|due|work|day|remind',
  callReports: `${contactWords}|ma[dk]e|log|entered|write`,
  contacts: `${contactWords}|work`,
  accounts: contactWords,
  opportunities: 'closing|due|worth|amount|revenue|value',
  pipeline: 'closing',
  leads: 'came|come',
};
/** Words that don't change a list of records that are still to come. */
const wordsInAllLists = 'still|already|else|left|remaining|ever|so far|thing|stuff|within|over';

/** Text of a message, as in "text him the parts are here" or "text Aoife I'll be late". */
const messageText =
  '(?<=^\\W*(?:text|message|sms|e-?mail) .{3,})(?:running (?:(?:\\p{L}+|\\d+) ){0,3}late|on my way)(?!\\p{L}).*|' +
  '(?<=^\\W*(?:\\p{L}+ ){0,3}(?:text|message|sms|e-?mail|mail) (?:him|her|them) )\\S.*|' +
  "(?<=^\\W*\\p{L}+ .{3,})(?:i['’]?(?:m|ll|ve)|i (?:am|will|can|can['’]t|have)|we['’](?:re|ll|ve)|we (?:are|will|can|have)) .+";

const contactVerbs = 'call|ring|phone|text|email|message|contact|meet|see|visit|ask|tell|thank|chase|invite|pay|send';
/** Words before a customer in the user's own text, as in "call una power" or "the quote for tralee cider". */
const beforeCustomer = `(?:${contactVerbs}|with|for|from|at|to)(?: (?:mr|mrs|ms|miss|dr)\\.?)?`;

const count = '(?:\\d{1,2}|two|three|four|five|six|seven|eight|nine|ten)';
const superlative =
  'number one|biggest|largest|greatest|highest|lowest|smallest|cheapest|oldest|newest|latest|earliest|hottest|nearest|closest|best|worst|' +
  '(?<!\\bat )(?:most|least) (?:recent|valuable|important|expensive|promising|urgent|likely)';

/** Words such as "biggest", "top 5" or "3 latest". */
const beforePlural = '(?= (?:\\p{L}+ ){0,2}\\p{L}+s\\b)';
const order =
  '(?<=\\b(?:what|when|who|where) was (?:my|the|our) )last(?= (?:meeting|appointment|visit)(?: with| in \\p{L}+)?[\\s?.!]*$)|' +
  '(?<=\\b(?:closes|closing|due) )(?:first|next|soonest)|(?:next|first)(?= (?:task|to-?do|reminder)\\b)|worth the most|(?:sort(?:ed)?|order(?:ed)?) (?:(?:it|them|these|those) )?by (?:amount|value|size|revenue|budget|(?:(?:clos(?:e|ing)|due) )?date)|' +
  `(?:(?:top|first|last) )?(?:${count} )?(?:${superlative})(?: ${count}${beforePlural})?(?: (?:amount|value|revenue|budget))?(?: first)?|` +
  `(?:top|first|last|next) (?:${count}|few|couple of)${beforePlural}|(?<=\\b(?:the|just|only) )top ${count}(?=[\\s?.!]*$)|top${beforePlural}|(?<=^\\W*|\\b(?:my|the) )(?:first(?= (?:meeting|appointment|visit|call)\\b)|last(?= (?:(?:meeting|appointment|visit|call)(?: on)?\\s{3}|(?:deal|opportunity|lead|(?:call |visit )?report)\\b)))|(?<=^.*\\bwhat(?:['’]?s| is) )(?:first|last)(?! name)`;

const readOrder = (words: string): string => {
  if (/^(?:first|soonest|next\b.*|.* date)$/.test(words)) return 'earliest';
  if (/^last\b/.test(words)) return 'last';
  if (
    /^(?:top|sort|order)|\b(?:number one|biggest|largest|greatest|highest|most (?:valuable|expensive)|the most)\b/.test(
      words,
    )
  )
    return 'largest';
  if (/\b(?:newest|latest|most recent)\b/.test(words)) return 'newest';
  if (/\boldest\b/.test(words)) return 'oldest';
  return /\b(?:smallest|lowest|cheapest)\b/.test(words) ? 'smallest' : words;
};

/** Words for sums and averages, which the assistant can't calculate. */
const totals =
  '(?:(?<!\\b(?:in|the) )|the )(?:total|sum|average)(?: up)?(?: (?:value|revenue|budget|size|amount|worth))?(?! (?:number|count))|(?<=\\b(?:total|average) (?:deal|order|lead) )(?:value|size|amount)|add up|' +
  '(?<=\\b(?:how much|worth|come to)\\b.* )(?:altogether|in total|overall|together)|' +
  'how much(?! did (?:i|we) get for (?:it|that)\\b)(?= (?:did|do|have|has|will|of|with|for|at) |.*\\b(?:win|won|lose|lost|sell|sold|pipeline)\\b| (?:is|are|were) (?:they|those|these|(?:all )?(?:my|our|the) .*s)\\b)|' +
  '(?:value|amount|worth)(?= of (?:all )?(?:my|our|the) (?:\\p{L}+ ){0,3}(?:deals|opportunities|leads|pipeline))|' +
  '(?<=\\b(?:pipeline|(?:deals|opportunities|leads)(?: .*)?) )worth(?=[\\s?]*$)';

/** Words for selections that searches can't do. Answers mention them. */
const unsupported =
  'why(?! (?:(?:did|have) (?:i|we) (?:lose|lost|win|won|get|got)|(?:was|is) .+ (?:won|lost|retired|rejected))\\b)|how come|(?:with|for) (?:no[ -]?one|nobody)|(?<=\\bwho did (?:i|we) lose )to|(?<=\\bfree )(?:from|after|until) \\d{1,2}(?=[\\s?.!]*$)|' +
  '(?<=\\band )(?:win|lose)(?=[\\s?]*$)|(?:that|the same) (?:day|week|month|date|time)|how(?:.d|.re| did| are) (?:i|we) do(?:ing)?|how (?:far|long(?! (?:is|was|does|will) (?:it|that|this|the|my|our)\\b)|old|big|often)|(?<=\\S )far|' +
  '(?:the )?(?:(?:first|second|last) (?:half|part|weeks?|days)|beginning|start) of(?=\\s{4})|(?:early|late|earlier|later)(?: in)?(?=\\s{4})|sort(?:ed)? (?:(?:it|them|these|those) )?by (?!amount|value|size|revenue|budget|(?:(?:clos(?:e|ing)|due) )?date)[\\p{L} ]+|(?:ordered|grouped) by (?!amount|value|size|revenue|budget)[\\p{L} ]+|alphabetical(?:ly)?|(?:expect|hope|want|plan|likely|going) to (?:win|lose)|about to|soon|shortly|lately|recently|compared?|comparison|versus|vs|nearby|near (?:me|here)|close by(?!\\s{3})|around here|(?<!worth )the (?:most|fewest|least)(?! (?:recent|valuable|important|expensive|promising|urgent|likely))|' +
  // "Prospects that have an open deal" can't be searched, and aren't deals.
  '(?<=\\b(?:accounts|customers|clients|companies|prospects|contacts|people)\\b.* )(?:(?:that|who) )?(?:(?:have|with)(?: got)? no|without)(?: an?| any)?(?: open| upcoming)? (?:deals?|opportunit(?:y|ies)|tasks?|leads?|meetings?|visits?|appointments?)|' +
  '(?:with no|without(?: an?)?) contacts?(?! (?:since|in|for)\\b)|(?:ex|former)(?=[- ])|new(?= (?:leads|contacts|customers|clients|accounts|companies|prospects)[\\s.?!]*$)|' +
  "(?<=\\b(?:accounts|customers|clients|companies|contacts|people|prospects)\\b.*)(?:i|we)(?:['’]ve| have)?(?: \\p{L}+ly| just| already)? (?:visited|met|seen|called|contacted)(?=[\\s.?!]*$)";

/** Matches the customers in "deals of customers in Cork" or "contacts whose account is in Cork". */
const ownersInPlace =
  '(?<=\\b(?:tasks|to-?dos|deals|opportunities|leads|meetings|appointments|visits|contacts|people|reports)\\b.* (?:for|at|from|with|of|whose) (?:(?:my|our|the|all) )?)(?:customers|clients|accounts?|companies)(?= (?:is |are )?(?:in|around|near)\\b)';

/** Words that filter records, as in "my open deals". In "open the deal with …", "open" is a verb. */
const selections: Words = {
  VK_Mine:
    'my(?= (?:\\p{L}+ ){0,3}(?:opportunities|deals|leads|accounts|customers|clients|contacts)\\b)|(?<=\\b(?:only|just|are|is) )mine',
  // At the beginning, "open" is a verb, except in "open deals".
  VK_Open:
    '(?:open|current|live)(?= (?:\\p{L}+ ){0,2}(?:opportunities|opps|deals|leads|tasks|to-?dos|ones)\\b)|(?:unfinished|outstanding|pending|incomplete)(?= (?:\\p{L}+[- ]){0,3}(?:tasks|to-?dos)\\b)|(?:not|(?:have|are)n[’]?t)(?: yet)? (?:done|finished|completed?)(?: yet)?|' +
    '(?<!^(?:\\W*(?:please|can|could|would|will|you|now|then|ok|hey|hi|i|want|need|to|let|lets|me))*\\W*)(?<!\\bis (?:it|this|that) (?:still )?)open(?! (?:up|an?|the|it|this|that|my|our|his|her)\\b)|' +
    '(?<=\\b(?:opportunities|deals|leads)\\b.* )left(?=[\\s.!?]*$| (?:open|in|for|to do)\\b)',
  VK_Completed:
    'closed(?= (?:deals|opportunities)\\b)|(?<=\\b(?:deals|opportunities) (?:(?:i|we|that (?:i|we|were)) )?)closed|(?:completed|finished|done)(?= (?:\\p{L}+[- ]){0,3}(?:tasks|to-?dos)\\b)|(?<=\\b(?:tasks|to-?dos) (?:that|which) (?:are|were) (?:already )?)(?:completed?|finished|done)|(?<=\\b(?:that|which) (?:are|is|were) (?:already )?)(?:completed?|finished|done)(?=[\\s.!?]*$)|(?<=\\b(?:tasks|to-?dos) (?:(?:did|have) )?(?:i|we) (?:have )?)(?:complete|finish|do)(?:d|ed|ne)?',
};

/** Words in requests such as "mark it as done" or "complete the first task". */
const completion = `(?<=\\bmark .+ )(?:as )?(?:completed?|finished|done)(?=[\\s.!]*$)|(?:complete|finish)(?= (?:${record}[\\s.!]*$|the ))`;

const requestStart =
  "^(?:(?:please(?: to)?|hi|hey|hello(?: there)?|ok(?:ay)?|and|then|also|now|right|great|thanks|well|oh|actually|yes|no|wait|sorry|(?:can|could|will|would) you|(?:can|could) (?:i|we)|i(?: (?:want|need|have|would like)|['’]d like) to|(?:(?:i|we)(?:['’]?ve| have)(?: just)?(?: got)?|(?:(?:i|we) )?(?:just )?got) an?(?= new\\b)|let.?s)[,.!]? )*";

/** Matches times in requests such as "I'm meeting Helen at half two", which are for new appointments. */
const hour =
  '(?:(?:half|quarter)(?: past| to)? )?(?:\\d{1,2}(?:[ap]m)?|noon|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)';

const atTime = `(?:\\b(?:at|from|around)(?: about| around)? |@ ?)(?:a )?${hour}(?:\\d\\d|h|ish)?\\b|\\b(?:\\d{1,2}:\\d\\d|\\d{1,2}(?:\\.\\d\\d)? ?[ap]m|noon)\\b`;

/** Patterns for the user's intent. The first match counts. */
const intents: readonly (readonly [RegExp, string])[] = [
  [/\b(?:brief(?:ing)?|start my day)\b/, 'Sales Briefing'],
  [
    /^(?:help|what can (?:i|you)|how (?:do|can|could|would|should) (?:i|we) (?:create|add|log|make|change|edit|attach|use)|what happens if)\b/,
    'Help',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:delete|remove|erase|undo|revert|convert|merge|assign)\\b|.* (?:to|from|as an?) (?:my |the )?favou?rites?\\b|turn .+ into\\b|cancel (?!(?:it|this|that)[\\s.!]*$)\\S)`,
    ),
    'Delete Sales Records',
  ],
  [/\bscan\b.*\bcard\b/, 'Scan Card'],
  [new RegExp(`${requestStart}(?:attach|upload)\\b`), 'Attach File'],
  [
    new RegExp(
      `${requestStart}(?!(?:move|push) on(?: to the next(?: one)?)?(?:[\\s.!]*$|,))(?:(?:edit|change|update|move|reschedule|postpone|delay|mark|push|shift)\\b|(?:bring|pull|put) (?!up\\b|(?:(?:down|in) )?an?\\b).*\\b(?:forward|back|off|earlier|later)\\b|set (?:its|her|his|their|the)\\b|(?:make|close|complete|finish|rename) (?:it|this|that|the|my|next|today|tomorrow|\\w+day['’]s)\\b|(?:his|her|their|its|the) (?:[\\w-]+ ){1,3}(?:is|are) (?:now )?\\S*(?:@|\\d{3})|.*(?:, |\\band )(?:his|her|their) (?:[\\w-]+ ){1,3}(?:is|are) (?:now )?\\S*(?:@|\\d{3})|call it (?!(?:now|back|again|please|today|tomorrow|off)\\b)[a-z]|(?:it|that)(?:['’]?s| is| has)(?: been)? (?:moved|pushed|postponed|rescheduled|changed|slipped) )`,
    ),
    'Update Sales Records',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:create|add(?! (?:(?:it|them|these|those|that|this)(?: all)? )?up\\b)|make(?! my\\b)|log|jot down|write (?:down|(?:an? )?(?:quick )?note)|meet|(?:see|visit)(?=.*(?:${atTime}))|plan an?|arrange|note (?:that|down)|schedule|remind|remember to|don['’]?t forget to|set up|(?:set|give|make) (?:me )?an? (?:\\w+ )?(?:reminder|task|to-?do|call|meeting|appointment|visit)|book|put (?:an?|in|down|(?:\\S+ ){1,3}(?:in|down) for)|(?:quick )?note (?:for|to|on|about))\\b|(?:i )?need an? (?:\\w+ )?(?:task|reminder|appointment|meeting|visit)\\b|(?:(?:a |another )?(?:quick |new )?(?:task|to-?do|note|reminder|(?:call|visit) report))(?::| to\\b| for [^:]+:)|to-?do (?!(?:for|due|on|today|tomorrow|this|next|list)\\b)|(?:appointment|meeting|visit):|pencil|new (?!\\S+s\\b)|(?:i|we)(?:['’]?m| am|['’]?re| are) (?:meeting|seeing|visiting)\\b(?=.*(?:${atTime}))|(?:an? )?(?:meeting|visit|lunch|coffee|breakfast|dinner|demo) (?:with|at)\\b(?=[^?]*(?:${atTime})[^?]*$))|(?<!^(?:did|has|had (?:i|we|he|she|they|anyone|anybody))\\b.*)\\b(?:create|log|add|book|schedule) (?:an?|one|this|that)\\b|\\bremind me\\b`,
    ),
    'Create Sales Records',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:call|phone|ring|dial)\\b(?! reports?| number| with\\b| calls?\\b)|(?:talk|speak) to\\b|(?:give|get) \\S.* (?:an? (?:ring|call|bell|shout|buzz|tinkle)|on the (?:phone|line))\\b)`,
    ),
    'Call',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:(?:send|write)(?: \\S+){0,2}? (?:an? )?)?(?:e-?mail|mail)(?! ?\\?| address(?:es)?\\b)|write to)\\b`,
    ),
    'Send Email',
  ],
  [
    new RegExp(
      `${requestStart}(?:(?:(?:send|write)(?: \\S+){0,5}? (?:an? )?)?(?:text|sms)|(?:send|write)(?: \\S+){0,5}? an? message)\\b`,
    ),
    'Send SMS',
  ],
  [statementPattern, 'None'],
  [remarkPattern, 'None'],
  [/\banother\b/, 'Get Another'],
  [/\bsmart lists?\b/, 'Smart List'],
  [
    /\b(?:her|his|him|their|its|related|(?:with|for|about|on|to|sell|sold|see(?:ing)?|meet(?:ing)?|visit(?:ing)?) (?:them|it|th(?:at|is)(?: one|(?=[?.!]*$)))|(?:does|do|has|have) (?:he|she|they)|(?:works?|know(?: any(?:one|body))?|contacts|people|deals|opportunities|leads|tasks|visits|meetings|appointments) there)\b|(?<!\b(?:is|are|was|were) )\bthere(?: next| today| tomorrow| (?:this|next|last) \p{L}+| (?:on|in) \p{L}+)?[?.!]*$/u,
    'Get In Context',
  ],
];

/** Matches the beginning of questions such as "remind me what I have to do today", which don't ask for a new task. */
const questionBeginning =
  /\bremind me (?=(?:what|which|who|where|how (?:many|much)|when(?:['’]s| is| was| does| do| did))\b)/;

/** Intents that create or change something. */
const writingIntents = /^(?:Create|Update|Delete|Attach)/;

const findIntent = (utterance: string) =>
  intents.find(
    ([pattern, name]) =>
      pattern.test(utterance.replace(questionBeginning, '')) &&
      !(writingIntents.test(name) && isPlainQuestion(utterance)),
  );

const commandIntents = /^(?:Create|Update|Delete|Call|Send|Attach)/;

/** Writes an utterance as a plain request or question. Requests such as "ring the buyer in Tralee" aren't questions. */
function toPlainUtterance(spoken: string): string {
  const request = toPlainRequest(spoken);
  const [, intent = ''] = findIntent(correctSpelling(request).text.trim().toLowerCase()) ?? [];
  if (!commandIntents.test(intent)) return toPlainQuestion(request);
  return writingIntents.test(intent) && isPlainQuestion(spoken) ? toPlainQuestion(spoken) : request;
}

const answers: readonly (readonly [RegExp, string])[] = [
  [
    /^(?:yes|yep|yup|yeah|sure|ok(?:ay)?|do it|save(?: it)?|go ahead|correct)(?:,? (?:please|thanks|thank you|(?:save|do) (?:it|that|this)|go ahead|(?:that|it)(?:['’]?s| is| looks| sounds| would be) (?:correct|right|fine|good|perfect|great|lovely|ok(?:ay)?|it)))*[.!]?$/,
    'YES',
  ],
  [
    /^(?:no|nope|not now|don.t(?: save (?:it|that))?|do not save (?:it|that)|i(?:.ve| have)? changed my mind)(?:,? (?:thanks|thank you|(?:i )?(?:don.?t|do not)(?: want (?:to save )?(?:it|that)| save (?:it|that))?))*[.!]?$/,
    'NO',
  ],
];

const word = "[\\p{L}\\p{N}&](?:[\\p{L}\\p{N}&.'’-]*[\\p{L}\\p{N}])?";

interface EntityMatch {
  readonly entity: string;
  readonly value: string | JsonObject;
  readonly from: number;
  readonly words: string;
}

/** Finds entities in a query. Replaces their words with spaces, so that nothing is found twice. */
class Reader {
  readonly matches: EntityMatch[] = [];
  remainingText: string;

  constructor(readonly query: string) {
    this.remainingText = query;
  }

  take(
    entity: string,
    pattern: string,
    toValue: (words: string, written: string, from: number) => string | JsonObject | undefined,
    flags = 'giu',
  ): void {
    const wholeWords = new RegExp(`(?<![\\p{L}\\p{N}])(?:${pattern})(?![\\p{L}\\p{N}])`, flags);
    for (const match of this.remainingText.matchAll(wholeWords)) {
      // Also contains the words inside that were taken before.
      const words = this.query.slice(match.index, match.index + match[0].length);
      const value = toValue(words.toLowerCase(), words, match.index);
      if (value === undefined) continue;
      this.matches.push({ entity, value, from: match.index, words });
      this.remainingText =
        this.remainingText.slice(0, match.index) +
        ' '.repeat(words.length) +
        this.remainingText.slice(match.index + words.length);
    }
  }

  takeAll(entity: string, words: Words, isSkipped: (from: number) => boolean): void {
    for (const [value, pattern] of Object.entries(words)) {
      this.take(entity, pattern, (_, _written, from) => (isSkipped(from) ? undefined : value));
    }
  }

  has(entity: string): boolean {
    return this.matches.some((match) => match.entity === entity);
  }
}

/** Returns a pattern of the meaningful words that the recognized parts of a question already answer. */
function findUsedWords({ matches }: Reader): string {
  const valuesOf = (entity: string) => matches.filter((match) => match.entity === entity).map(({ value }) => value);
  const types = valuesOf('VK_StandardObjects').map(String);
  const hasAny = (...entities: readonly string[]) => entities.some((entity) => valuesOf(entity).length > 0);
  const hasDate = hasAny('DATE', 'DURATION', 'TIME');
  return [
    ...types.map((type) => wordsInLists[type] ?? ''),
    // "Busy on Thursday?" is about appointments.
    ...(types.length === 0 && hasDate ? [wordsInLists.appointments ?? ''] : []),
    ...(types.length > 0 || hasDate ? [wordsInAllLists] : []),
    // The app itself excludes what follows these words from a list, or mentions it.
    ...(types.length > 0 ? [negations] : []),
    // "The ones I haven't seen since October" have an earlier last contact.
    ...(hasDate ? [datedWords, `(?:${negations})(?=\\s+(?:${contactWords}))`, contactWords] : []),
    ...(hasAny('NUMBER') ? ['worth|value|amount|revenue|budget|more|over|euros?|percent|per cent|probability'] : []),
    ...(hasAny('VK_StandardFields') ? [contactWords, 'go|going|coming|work'] : []),
  ]
    .filter(Boolean)
    .join('|');
}

/** Whether a period has seven days. In the weeks when the clocks change, it's an hour shorter or longer. */
const isWeek = ({ startDate, endDate }: Span) => Math.round((endDate - startDate) / (24 * 60 * 60 * 1000)) === 7;

/**
 * Moves "Wednesday" to the week that users name elsewhere, as in "the week after next, a visit to Una on Wednesday".
 */
function setWeekdays({ matches }: Reader, time: UserTime, isNew: boolean): void {
  const weeks = matches.filter(({ entity, value }) => entity === 'DURATION' && isWeek(Object(value)));
  const [week] = weeks;
  const days = matches.filter(({ entity, words }) => entity === 'DATE' && /^\p{L}+day(?: \p{L}+)?$/iu.test(words));
  const [day] = days.filter(({ words }) => !/^(?:to|yester)day/i.test(words));
  if (!week || !day || weeks.length + days.length > 2) return;
  const value = readDay(day.words.toLowerCase(), time.inWeek(Object(week.value)));
  matches.splice(matches.indexOf(day), 1, { ...day, value });
  matches.splice(
    matches.indexOf(week),
    1,
    isNew ? { ...week, entity: 'DATE', value } : { ...week, entity: 'STOPWORDS' },
  );
}

const moments = ['DATE', 'DURATION', 'TIME'];

/** Whether a day after this text belongs to what was said, as in "met Eoin, he wants a quote by". */
const isOfRemark = (textBefore: string) =>
  /(?:\b(?:by|until|till|before)\s*$|\S{3}.*[\s,](?:he|she|they|we|it)(?:['’]\p{L}+)? (?!(?:rang|called|phoned|met|came|visited)\b)\p{L})/iu.test(
    textBefore,
  );

/**
 * Keeps only the moment of a call or visit that the user reports. In "Una rang on Tuesday, she wants it by Friday, log
 * a call", the others belong to what was said.
 */
function setOtherMomentsAside({ matches, query }: Reader): void {
  const found = matches.filter(({ entity }) => moments.includes(entity)).sort((one, other) => one.from - other.from);
  const [earliest] = found;
  const first = earliest && isOfRemark(query.slice(0, earliest.from)) ? undefined : earliest;
  let end = first ? first.from + first.words.length : 0;
  for (const match of found) {
    // "Yesterday at ten", "on Tuesday from 2 to 4"
    if (
      /^[\s,]*(?:(?:at|on|from|to|until|till|and|around|in the|–|-)\s*)*$/i.test(query.slice(end, match.from)) ||
      match === first
    )
      end = Math.max(end, match.from + match.words.length);
    else matches.splice(matches.indexOf(match), 1, { ...match, entity: 'STOPWORDS', value: match.words });
  }
}

const limits = ['DATE', 'DURATION', 'TIME', 'NUMBER'];
const meals = /^(?:lunch|breakfast|dinner|coffee|demo)$/i;

/**
 * Lets the answer mention the "lunch" in "lunch on Friday", since searches find all appointments of that day, and the
 * "after" in "visits after Kerrigan", which limits neither days nor amounts.
 */
function setUnusedWordsAside({ matches, query }: Reader): void {
  const isBeforeLimit = ({ from, words }: EntityMatch) =>
    matches.some(
      (other) =>
        limits.includes(other.entity) &&
        other.from > from &&
        !/\p{L}{4}/u.test(query.slice(from + words.length, other.from)),
    );
  // "Close them all" doesn't ask for deals that close on a day.
  const hasLimit = matches.some(({ entity }) => [...limits, 'VK_StandardFields'].includes(entity));
  const unused = matches.filter(
    (match) =>
      (match.entity === 'VK_StandardObjects' &&
        (meals.test(match.words) || (/^close$/i.test(match.words) && !hasLimit))) ||
      (match.entity === 'VK_Operators' && !isBeforeLimit(match)),
  );
  for (const match of unused) {
    if (match.entity === 'VK_Operators') matches.splice(matches.indexOf(match), 1);
    matches.push({ ...match, entity: 'VK_Unsupported', value: match.words });
  }
}

/**
 * Matches the beginning of a question up to its verb, as in "what did I promise Eoin" or "has Aoife Brennan replied".
 */
const beforeVerb = new RegExp(
  "(?<!\\p{L})(?:(?:[Dd]o|[Dd]oes|[Dd]id|[Hh]ave|[Hh]as|[Hh]ad|[Cc]an|[Cc]ould|[Ss]hould|[Ww]ill|[Ww]ould|[Mm]ust)(?:n['’]t)? " +
    "(?:[Ii]|we|you|he|she|they|it|(?:\\p{Lu}[\\p{L}’'-]* ){0,2}\\p{Lu}[\\p{L}’'-]*) " +
    '(?:(?:ever|always|already|still|really|just|not|also|never|(?:need|have|want) to) )*|(?:anything|something|nothing) to )(?=\\p{Ll})',
  'gu',
);

/**
 * Verbs that mean no appointments in "what did I just write" and "what do I need to bring", but belong to other
 * questions, too.
 */
const writingVerbs = 'write|create|add|log|send|change|update|save|bring|take|ask|say|tell';

/**
 * Sets verbs aside that the service doesn't know. Otherwise, they would be searched for as part of a name. "What do I
 * have" is about appointments, but "what did I promise" isn't.
 */
function setUnknownVerbsAside(reader: Reader): void {
  const { matches, query } = reader;
  const starts = [...query.matchAll(beforeVerb)].map((match) => match.index + match[0].length);
  reader.take(
    'VK_Unsupported',
    `${writingVerbs}|(?!(?:${stopwords}|won|lost|cancell?ed|converted|qualified)(?![\\p{L}\\p{N}]))\\p{L}[\\p{L}-]+`,
    (words, _, from) => {
      if (!starts.includes(from)) return undefined;
      const implied = matches.findIndex(
        (match) =>
          /^(?:what|anything|something) .*i$/i.test(match.words) &&
          /^\s+(?:(?:ever|always|already|still|really|just|also|(?:need|have|want) to) )*$/i.test(
            query.slice(match.from + match.words.length, from),
          ),
      );
      if (implied >= 0) matches.splice(implied, 1);
      else if (new RegExp(`^(?:${writingVerbs})$`).test(words)) return undefined;
      return words;
    },
  );
}

const reversalPattern = new RegExp(`^(?:${negations}|${reversals})$`, 'iu');

/**
 * Whether a question takes something back, as in "no deal with Tralee Bakehouse after all". Showing that deal would be
 * wrong. Corrections such as "not Gerard, Aoife" are fine.
 */
const isReversed = ({ matches, query }: Reader): boolean =>
  !/^\s*not\b.+,/i.test(query) &&
  matches.some(({ entity, words }) => entity === 'VK_Unsupported' && reversalPattern.test(words));

/** Matches a condition or a moment at which to call. The assistant must not dial at once then. */
const laterCall =
  /\b(?:later|unless|if|when|once|after|before|not|never|tomorrow|tonight|(?:mon|tues|wednes|thurs|fri|satur|sun)day|in (?:half )?(?:an?|\d+|\w+) (?:hours?|min(?:ute)?s?)|at (?:\d|noon|half|quarter|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve))\b/;

/**
 * Whether the user doesn't want what the command says, as in "don't remind me to call Gerard" or "call her unless she's
 * out".
 */
function isCommandReversed(utterance: string, command: RegExp | undefined): boolean {
  const match = command?.exec(utterance);
  if (!match) return false;
  const isNegated = /\b(?:\w+n['’]?t|do not|never|no need to|stop) $/.test(utterance.slice(0, match.index));
  const isDialing = /\b(?:call|phone|ring|dial)$/.test(match[0]);
  const [condition = ''] = utterance.slice(match.index + match[0].length).split(/\b(?:about|re|regarding|to|that)\b/);
  return isNegated || (isDialing && laterCall.test(condition));
}

/** Words that mean a value of the company's lists. */
const synonyms: Words = {
  won: 'win|sell|sold',
  lost: 'lose',
  high: 'urgent',
  cool: 'cold(?= (?:un)?qualified\\b)',
  'trade show': 'trade fair|fair',
  'not started': "haven't started",
};

/** Matches questions about the past. */
const pastWords =
  /\b(?:did|was|were|had|last(?! (?:day of|one|meeting (?:on|today|tomorrow|this|next)|\w+day (?:of|in))\b)|(?<!\b(?:half|quarter|five|ten|twenty|\d+)(?: minutes)? )past|ago|since|visited|contacted|met|(?<!\b(?:am|are) (?:i|we) )back in|won(?!['’]t)|lost|sold|closed|completed|finished|created|added|entered)\b/;

/** Matches words in the past tense that only make a request sound polite. */
const politeBeginning = /\b(?:i|we) (?:was|were) (?:just )?(?:wondering|hoping|thinking|looking)\b/;

/** Matches short questions such as "and in November?", which continue the one before. */
const continuation =
  /^(?:(?:ok(?:ay)?|so|right|grand|yeah)[\s,]+)*(?:and|or|what about|how about|then)\b(?!.*\b(?:next|coming|will|do|is|are|am)\b)/;

/** Words that don't begin the text of "new task …". */
const detailWords =
  'for|with|at|on|in|by|from|due|to|about|called|named|titled|entitled|saying|that|and|please|the|there|every|each|list|' +
  'today|tomorrow|tonight|next|this|(?:mon|tues|wednes|thurs|fri|satur|sun)day|\\d[^\\s]*';

/** Matches requests such as "add buy milk to my tasks". */
const listedTask =
  /^(?:(?:please|can you|could you) )?(?:add|put|stick|throw) (?!(?:an?|the|another|in|down|it|this|that)\b)(.{3,}?) (?:to|on|onto|in) (?:my|the) (?:tasks?|to-?dos?|list)\b/iu;

/** Returns the range of the new record's own text, as in "create a task to …". */
function findFreeText(query: string): readonly [start: number, end: number] {
  const listed = listedTask.exec(query.trimStart())?.[1];
  if (listed) {
    const start = query.indexOf(listed);
    return [start, start + listed.length];
  }
  const begin =
    /\bnotes?\b(?:.*?\s(?:saying|that says|(?<!\b(?:to|on|for|with|at|in) )that)|[^:]*:)\s+|\b(?:tasks?|to-?dos?|remind(?:er)?|remember|forget|appointments?|meetings?|visits?|calls?)\b(?:(?:(?!:\s).)*?\s(?:(?<!\bvisits? )to|(?<=\bbefore .*)to(?= (?:check|print|bring|call|ring|text|email|send|order|pack|prepare|buy|take|confirm|book|ask|get|collect|read|look)\b)|about|(?<!\b(?:to|on|for|with|at|in) )that|saying|called|entitled|titled|re|regarding)|.*?:)\s+/iu;
  const found = begin.exec(query);
  // "Log a call with Eoin, the visit is confirmed"
  const logged = /\blog an?\b[^,]*?\b(?:call|report)\b[^,]*,\s+/iu.exec(query);
  const afterType = new RegExp(`\\b(?:task|to-?do|reminder)[\\s,]+(?!(?:${detailWords})(?!\\p{L}))`, 'iu').exec(query);
  const ends = [found, logged, afterType].flatMap((match) => (match ? [match.index + match[0].length] : []));
  // "A good meeting with Eoin, he wants to go ahead, log a visit report"
  const report = /, log an? (?:call|(?:visit|call|e-?mail) report)[\s.!]*$/i.exec(query);
  const start = Math.min(...ends, query.length);
  return [start, Math.max(start, report?.index ?? query.length)];
}

/** Matches questions about the last list, as in "the one on Thursday". */
const listedOne =
  /^(?:(?:and|so|ok|no|but)[\s,]+)*(?:the|which|any|only|just|those|that|is|are)\b.*\b(?:ones?|them|those|that|any)\b|^(?:only|just)\b/;

export function continuesQuestion(query: string): boolean {
  const question = query.trim().toLowerCase();
  return continuation.test(question) || listedOne.test(question);
}

/**
 * Matches "which were over 100k in March" or "how many was it", which can also be about a period that is still to come.
 */
const resultQuestion =
  /^(?:(?:ok|and|so|right|well|then|back to \p{L}+)[\s,]+)*(?:(?:how many|which|what|how much)(?: ones?)?(?: of (?:them|those))? (?:was|were) (?:it|that|they|there|those|the|in|over|under|at|with|for|closing)\b)(?!.*\b(?:ago|last|yesterday)\b)/u;

/**
 * Whether an utterance is about the past. `wasPast` says whether the one before was, and `lastPeriod` is the period
 * that the user has asked about.
 */
export function isAboutPast(query: string, wasPast = false, lastPeriod?: Span): boolean {
  const utterance = correctSpelling(toPlainUtterance(query)).text.trim().toLowerCase();
  const intent = findIntent(utterance)?.[1];
  // "Move it to Friday, I was away" means the next Friday.
  if (intent === 'Update Sales Records') return false;
  if (lastPeriod && lastPeriod.startDate > Date.now() && resultQuestion.test(utterance)) return false;
  // In "remind me on Monday to ask what was agreed", Monday is still to come.
  const isCreating = intent === 'Create Sales Records';
  const question = isCreating ? utterance.slice(0, findFreeText(utterance)[0]) : utterance;
  return (
    pastWords.test(question.replace(politeBeginning, '')) ||
    // Only their creation has a date.
    (!isCreating && /\b(?:(?:call|visit|e-?mail) reports|leads)\b(?!.*\bnext\b)/.test(question)) ||
    (wasPast && !isCreating && continuation.test(question))
  );
}

/**
 * Simulates a company's assistant service. Returns the intent of an utterance, and the records, fields, dates and names
 * in it. Only knows some English words, and takes the rest for names. With `isPast`, "November" is the last one.
 */
export function understand(
  spokenQuery: string,
  time = new UserTime(new Date()),
  isPast = isAboutPast(spokenQuery),
): JsonObject {
  const written = toPlainUtterance(spokenQuery);
  const { text: query, toOriginal } = correctSpelling(written);
  const utterance = query.trim().toLowerCase();
  const answer = answers.find(([pattern]) => pattern.test(utterance))?.[1];
  const [pattern, intent] = findIntent(utterance) ?? [];
  // The "phone" in "phone Aoife" isn't a field.
  const verbEnd = query.length - query.trimStart().length + (pattern?.exec(utterance)?.[0].length ?? 0);
  const isCall = intent === 'Call' || intent === 'Send Email' || intent === 'Send SMS';
  const reader = new Reader(query);
  const [textStart, textEnd] = intent === 'Create Sales Records' ? findFreeText(query) : [query.length, query.length];
  const isFreeText = (from: number) => from >= textStart && from < textEnd;

  if (answer) reader.take('Q_YesNo', '.+', () => answer);
  if (intent === 'Create Sales Records') reader.take('VK_RecordName', companyNames, (_, written) => written);
  if (intent === 'Send SMS' || intent === 'Send Email') reader.take('STOPWORDS', messageText, (words) => words);
  // In "move the check credit limit task to Friday", the name contains a field.
  if (intent === 'Update Sales Records')
    reader.take(
      'VK_RecordName',
      '(?<=\\b(?:of|for|move|push|postpone|delay|bring|shift|reschedule|make|mark|change|set) the )(?!(?:first|second|third|last|next|other|overdue|open)\\b)(?:(?!(?:in|at|with|for|of|to|on|and)\\b)[\\p{L}’-]+ )*(?!(?:in|at|with|for|of|to|on|and)\\b)[\\p{L}’-]+(?= (?:task|deal|opportunity|lead)\\b)',
      (_, name) => name,
    );
  // "Show the credit limit task"
  else if (intent !== 'Create Sales Records')
    reader.take(
      'VK_RecordName',
      '(?<=\\bthe )(?:credit limit|phone|e-?mail|price|budget|address|location|contact|website|status|title)(?: [\\p{L}’-]+)?(?= (?:task|to-?do|reminder)\\b)',
      (_, name) => name,
    );
  // The new value of a field doesn't help to find the record.
  const hasField = new RegExp(`\\b(?:${[...Object.values(fields), children.Address].join('|')})\\b`, 'iu').test(
    reader.remainingText,
  );
  const isChange = intent === 'Update Sales Records' && (hasField || !/\b(?:edit|change|update)\b/.test(utterance));
  // "Change the subject to Call Mary on Friday" changes no date.
  const changesText = isChange && hasField && !/\b(?:date|start|end|due|when|make (?:it|this|that))\b/.test(utterance);
  const takeNewValue = () =>
    reader.take(
      'STOPWORDS',
      `(?:to|as|is)\\s+(?!and\\b|(?<=\\b(?:visit|trip) to ).* to )\\S.*?(?= and (?:(?:the|its|his|her|their) )?(?:${Object.values(fields).join('|')}) to\\b|$)|(?<=(?:^|\\band )(?:make|mark|set) (?:it|this|that) )\\S.*`,
      (words) => words,
    );
  const takeSynonyms = () => {
    for (const [value, pattern] of Object.entries(synonyms)) reader.take('VK_RecordName', pattern, () => value);
  };
  if (isChange) {
    reader.take('VK_Completed', completion, (words) => words);
    // These words don't name a record.
    const completions = reader.matches.filter(({ entity }) => entity === 'VK_Completed');
    reader.matches.push(...completions.map((match) => ({ ...match, entity: 'STOPWORDS' })));
    if (/\b(?:amount|revenue|worth|value|budget|price|limit|employees)\b/.test(utterance)) {
      reader.take('NUMBER', `(?<=\\bto )(?:${amountWords}|\\d[\\d.,]*)`, (words) => readAmount(words));
    }
  }
  if (changesText) takeNewValue();
  else if (isChange) reader.take('STOPWORDS', shiftWords, (words) => words);
  if (intent === 'Create Sales Records') reader.take('STOPWORDS', lengthWords, (words) => words);
  const isQuestion = intent !== 'Create Sales Records' && intent !== 'Update Sales Records' && !answer;
  if (isQuestion) {
    reader.take('VK_Unsupported', repeatedDayWords, (words) => words);
    reader.take('DATE', referredDayWords, (words) => readReferredDay(words, time));
    reader.take('DURATION', questionPeriodWords, (words) => readDuration(words, time, isPast));
  }
  reader.take('DATE', dayInWeekWords, (words) => readDay(words, time, isPast));
  reader.take('DURATION', durationWords, (words) => readDuration(words, time, isPast));
  // "Order the Christmas cards" has no date.
  reader.take('DATE', isQuestion ? holidayWords : `(?<=\\b(?:on|for|by|before|until) )(?:${holidayWords})`, (words) =>
    readDay(words, time, isPast),
  );
  if (isQuestion) {
    reader.take('DATE', 'tonight', (words) => ({
      ...readDay('today evening', time),
      originalString: words,
    }));
  }
  // On December 30, "my meetings on 25 December" doesn't mean those in a year.
  const isFar = ({ startDate }: JsonObject) => Number(startDate) > time.momentIn(0) + 300 * 24 * 60 * 60 * 1000;
  reader.take('DATE', dayWords, (words, _, from) => {
    // In "when is the first", the word refers to a list.
    if (/^the \w+$/.test(words) && /\b(?:when|where|who|what)(?:.s| is| was) $/i.test(query.slice(0, from)))
      return undefined;
    const day = readDay(words, time, isPast);
    return isQuestion && isFar(day) ? readDay(words, time, true) : day;
  });
  setWeekdays(reader, time, intent === 'Create Sales Records');
  // "A customers" are the most important ones, unlike those in "a customer".
  if (isQuestion)
    reader.take('VK_Unsupported', '(?<=\\S )A(?= (?:accounts|customers|clients|leads))', (words) => words, 'gu');
  const hasDate = reader.has('DATE') || reader.has('DURATION');
  if (isQuestion) reader.take('VK_Unsupported', totals, () => 'calculation');
  // "New leads this week" and "customers I visited last month" are about dates.
  if (isQuestion)
    reader.take('VK_Unsupported', `${measureWords}|${unsupported}`, (words) =>
      hasDate && /^(?:new|i|we)\b/.test(words) ? undefined : words,
    );
  reader.take('VK_Unsupported', unitPriceWords, (words) => words);
  reader.take('NUMBER', amountWords, (words, _, from) => readAmount(words, query.slice(from + words.length)));
  if (intent === 'Create Sales Records') reader.take('NUMBER', percentageWords, (words) => readAmount(words));
  reader.take('TIME', endTimeWords, (words) => readTime(words, time));
  const endTime = reader.matches.findLast(({ entity }) => entity === 'TIME')?.words.toLowerCase();
  reader.take('TIME', timeWords, (words) =>
    /^(?:from|between)/.test(words) && !endTime ? undefined : readTime(words, time, endTime),
  );
  if (isQuestion) {
    reader.take('TIME', hourLimitWords, (words) => readTime(words, time));
    // After "am I free on Friday at 2", "and at 4" means Friday, too.
    const hour = reader.matches.find(({ entity }) => entity === 'TIME');
    const day = hour && !hasDate && time.isContinuation ? readReferredDay('that day', time) : undefined;
    if (hour && day) reader.matches.push({ ...hour, entity: 'DATE', value: day });
    reader.take(
      'VK_Unsupported',
      '(?:in|during) the (?:morning|afternoon|evening)|(?:the )?(?:morning|afternoon|evening) of',
      (words) => words,
    );
  }
  if (intent === 'Create Sales Records') reader.take('TIME', mealTimeWords, (words) => readTime(words, time));
  if (intent === 'Create Sales Records')
    reader.take('TIME', hourAfterDayWords, (words) => readTime(words, time, endTime));
  if (/^log an?\b|, log an? (?:call|(?:visit|call|e-?mail) report)[\s.!]*$/i.test(query)) setOtherMomentsAside(reader);
  if (isChange && !changesText) {
    // In "make it 65", the number is too high for a time.
    reader.take(
      'NUMBER',
      '(?<=\\b(?:make|change|put|bring|push|set) (?:it|this|that)(?: up| down)?(?: to)? )(?:\\d{2,3}|(?!(?:[01]\\d|2[0-3])[0-5]\\d\\b)\\d{4,7})(?=[\\s.!]*$|,? (?:please|instead|not)\\b)',
      (words) => readAmount(words),
    );
    takeSynonyms();
    takeNewValue();
  }
  reader.take('VK_AppointmentNextCurrent', 'when(?= (?:do|will|am) i (?:see|meet|visit))', () => 'next');
  reader.take(
    'VK_Followup',
    'follow[- ]?ups?(?! (?:call|meeting|visit|appointment) (?:with|to|at)\\b)',
    (_, _written, from) => (isFreeText(from) ? undefined : 'Followup'),
  );
  // In "show Best Bakery", the word is part of a name.
  const isInName = (written: string, from: number) => from > 0 && /^\p{Lu}/u.test(written);
  reader.take('VK_Order', order, (words, written, from) =>
    isFreeText(from) || isInName(written, from) ? undefined : readOrder(words),
  );
  for (const [entity, words] of Object.entries(selections)) reader.take(entity, words, (spoken) => spoken);
  reader.takeAll('VK_StandardFields', fields, (from) => isFreeText(from) || (isCall && from < verbEnd));
  // In "Thurles Brewing Company", the word is part of a name.
  const isCompanyName = (from: number) =>
    (/^Company\b/.test(query.slice(from)) && /\p{Lu}\S* $/u.test(query.slice(0, from))) ||
    // "Deals at thurles brewing company", but not "who works at the company"
    (/^company\b/.test(query.slice(from)) &&
      /\b(?:at|for|with) (?!(?:the|this|that|an?|my|our|his|her|their|which|what)\b)(?:\p{L}+ )+$/iu.test(
        query.slice(0, from),
      ));
  const isNew = intent === 'Create Sales Records';
  // "Tasks for customers in Cork" are tasks.
  reader.take('STOPWORDS', ownersInPlace, (words) => words);
  // In "I met Eoin, he wants the visit moved, log a call", only the call is new.
  const wish = isNew ? /[,.;]\s+(?:(?:and|but)\s+)?(?:he|she|they)\b.*(?=[,.;]\s+log an?\b)/i.exec(query) : undefined;
  // "Remind me the day before the visit to print the drawings" asks for no visit.
  const isReminder = isNew && /^remind me\b/.test(utterance);
  const isInWish = (from: number) => wish && from > wish.index && from < wish.index + wish[0].length;
  reader.takeAll(
    'VK_StandardObjects',
    objects,
    (from) => isReminder || isFreeText(from) || isCompanyName(from) || Boolean(isInWish(from)),
  );
  // "Pencil in the boning hall people for Monday" asks for no new contact.
  const people = reader.matches.findIndex(({ value, words }) => value === 'contacts' && !/^contacts?$/i.test(words));
  const isOnlyPeople = isNew && people >= 0 && !/\b(?:new|contacts?)\b/i.test(query);
  if (isOnlyPeople) reader.matches.splice(people, 1);
  // "Where's my 2 o'clock"
  if (isQuestion && reader.has('TIME') && !reader.has('VK_StandardObjects'))
    reader.take('VK_StandardObjects', '(?<=^\\W*(?:where|when|what|who).*)my(?=\\s{4})', () => 'appointments');
  // "Anything at two", "what's at half three"
  if (isQuestion && reader.has('TIME') && !reader.has('VK_StandardObjects'))
    reader.take(
      'VK_StandardObjects',
      "(?<=^\\W*(?:(?:and|so|ok|do i have|have i|have we|got|is there)\\s+)*)(?:anything|something|what)(?=(?:['’]?s| is| do i have| have i| on| got| else)*[\\s?.!]*$)",
      () => 'appointments',
    );
  // "My calls today" and "my calls with Ronan next week" are planned.
  const isPlanned = reader.matches.some(
    ({ entity, value }) =>
      /^(?:DATE|DURATION)$/.test(entity) && !isPast && Number(Object(value).endDate) > time.momentIn(0),
  );
  const callIndex = reader.matches.findIndex(({ value, words }) => value === 'callReports' && /^calls?$/i.test(words));
  const call = reader.matches[callIndex];
  if (isQuestion && isPlanned && call) reader.matches[callIndex] = { ...call, value: 'appointments' };
  reader.takeAll('VK_StandardChild', children, isFreeText);
  // Appointments have a location, and no addresses.
  if (isQuestion && reader.matches.some(({ value }) => value === 'appointments')) {
    const address = reader.matches.findIndex(({ value }) => value === 'Address');
    const match = reader.matches[address];
    if (match) reader.matches[address] = { ...match, entity: 'VK_StandardFields', value: 'Location' };
  }
  // "Move the close date" isn't about an appointment.
  const isFieldChange = isChange && hasField;
  for (const [type, words] of isFieldChange ? [] : Object.entries(implied)) {
    if (!reader.has('VK_StandardObjects')) reader.takeAll('VK_StandardObjects', { [type]: words }, isFreeText);
  }
  if (!reader.has('VK_StandardObjects') && intent === 'Create Sales Records') {
    reader.takeAll('VK_StandardObjects', { appointments: 'see(?:ing)?|visiting|book|pencil' }, isFreeText);
  }
  // "What's open in Kerry"
  const open = reader.matches.find(({ entity }) => entity === 'VK_Open');
  if (
    isQuestion &&
    open &&
    !reader.has('VK_StandardObjects') &&
    /^\W*(?:(?:and|is there|are there|have (?:i|we)|do (?:i|we) have)(?: got)? )*(?:what|anything|something|how much)\b/i.test(
      query,
    )
  )
    reader.matches.push({ ...open, entity: 'VK_StandardObjects', value: 'opportunities' });
  if (intent === 'Attach File') reader.take('VK_EmailFields', 'attach|upload', () => 'Attachment');
  const isAboutAppointments = reader.matches.some(({ value }) => value === 'appointments');
  reader.take(
    'VK_AppointmentNextCurrent',
    isAboutAppointments && !hasDate ? 'next|current|now' : 'next|current',
    (words) => (words === 'next' ? 'next' : 'current'),
  );
  reader.take('VK_Overdue', 'overdue|late', () => 'overdue');
  // In "a deal called Service contract 2027", the year is part of the name.
  const isYearInName = (words: string, from: number) =>
    /^20\d\d$/.test(words) && intent === 'Create Sales Records' && /\p{L} $/u.test(reader.remainingText.slice(0, from));
  reader.take('NUMBER', '\\d{2,}(?:[.,]\\d+)*|\\d+(?:[.,]\\d{3})+', (words, _, from) =>
    isYearInName(words, from) ? undefined : readAmount(words),
  );
  if (isQuestion) reader.take('VK_Unsupported', reversals, (words) => words);
  // "From Friday on". The day has been replaced with spaces.
  reader.take('VK_Operators', 'from(?=\\s{4,}on(?:wards?)?(?!\\p{L}))', () => 'since');
  reader.take(
    'VK_Operators',
    'above|over(?! the\\s)|more than|(?:bigger|larger|higher|greater) than|at least|below|under|less than|(?:smaller|lower) than|at most|up to|after|before|by|until|since',
    (words) => words,
  );
  takeSynonyms();
  // Tasks about calls
  if (isQuestion) reader.take('VK_RecordName', '(?<=^\\s{9,})call', () => 'call');
  if (isQuestion) setUnknownVerbsAside(reader);
  // In the user's own text, only capitalized words and the words after "call" or "for" are names.
  const plainWord = `(?!(?:${stopwords})(?![\\p{L}\\p{N}]))${word}`;
  const takeFromText = (pattern: string, flags?: string) =>
    reader.take(
      'VK_RecordName',
      pattern,
      (_, written, from) => (isFreeText(from) && (flags || from > textStart) ? written : undefined),
      flags,
    );
  // In "Una Sheehan rang, log a call", the verb isn't part of the name.
  if (isNew) reader.take('STOPWORDS', pastVerbs, (words, _, from) => (isFreeText(from) ? undefined : words));
  if (isNew)
    takeFromText(`(?<=\\b${beforeCustomer} )(?!(?:${contactVerbs})\\b)(?:new )?${plainWord}(?: ${plainWord}){0,3}`);
  // The "New" in "New Ross" is part of a name, and so is the "s" in "Hartnett's Foods".
  const isPartOfName = (written: string, from: number) =>
    (written === 'New' && from > 0 && /^New \p{Lu}/u.test(query.slice(from))) ||
    // "New customer contact lens factory"
    (written === 'contact' && /^contact lens/i.test(query.slice(from))) ||
    // "Meetings in new ross"
    (written === 'new' &&
      /\b(?:in|around|near|about|from) $/i.test(query.slice(0, from)) &&
      /^new \p{L}/u.test(reader.remainingText.slice(from))) ||
    (written === 's' &&
      /\p{Lu}\p{L}*['’]$/u.test(query.slice(0, from)) &&
      /^s \p{Lu}/u.test(reader.remainingText.slice(from))) ||
    // "New customer hartnett's foods"
    (written === 's' &&
      isNew &&
      /\b(?:customer|client|prospect|account|company),? (?:called |named |for )?\p{Ll}+['’]$/u.test(
        query.slice(0, from),
      ) &&
      /^s \p{Ll}/u.test(reader.remainingText.slice(from)));
  const takePlain = (pattern: string) =>
    reader.take('STOPWORDS', pattern, (words, written, from) => (isPartOfName(written, from) ? undefined : words));
  const isSearch = isQuestion && /^(?:Get .*|None|undefined)$/.test(`${intent}`);
  if (isSearch) {
    takePlain(functionWords);
    const usedWords = findUsedWords(reader);
    if (usedWords) takePlain(usedWords);
    reader.take('VK_Unsupported', meaningfulWords, (words, written, from) =>
      isPartOfName(written, from) ? undefined : words,
    );
  } else takePlain(stopwords);
  if (!answer && !/^\s*\d+\s*$/.test(query)) {
    const name = '\\p{Lu}[\\p{L}\\p{N}&.-]*[\\p{L}\\p{N}]';
    takeFromText(`${name}(?: ${name})*`, 'gu');
    // Numbers such as the "4" in "no, 4" are no names.
    reader.take('VK_RecordName', `${word}(?:,? ${word})*`, (_, written, from) =>
      isFreeText(from) || /^\d{1,2}$/.test(written) ? undefined : written,
    );
  }
  // A number without a meaning may have been a limit. Without a type, it can be one of a list's items.
  if (isSearch && reader.has('VK_StandardObjects')) reader.take('VK_Unsupported', '\\d{1,2}', (words) => words);
  if (isSearch) setUnusedWordsAside(reader);
  const hasFields = reader.has('VK_StandardFields');
  const isUnclear = isSearch ? isReversed(reader) : isCommandReversed(utterance, pattern);
  const foundIntent = isUnclear ? 'None' : (intent ?? (hasFields ? 'Get Fields' : 'Get Sales Records'));
  return {
    ...toAnswer(written, foundIntent, reader.matches, toOriginal),
    ...(written !== spokenQuery && { spokenQuery }),
  };
}

/** `toOriginal` converts the matches' positions to those in the query. */
function toAnswer(
  query: string,
  intent: string,
  matches: readonly EntityMatch[],
  toOriginal: (position: number) => number,
): JsonObject {
  const entities = [...new Set(matches.map(({ entity }) => entity))];
  const matchesOf = (entity: string) =>
    matches.filter((match) => match.entity === entity).sort((one, other) => one.from - other.from);
  const fullMatches = entities.map((entity) => [
    entity,
    matchesOf(entity).map(({ value, from, words }) => ({
      beginOffset: toOriginal(from),
      endOffset: toOriginal(from + words.length),
      entityName: entity,
      originalString: query.slice(toOriginal(from), toOriginal(from + words.length)),
      type: entity,
      value,
      primaryLanguageValue: value,
      canonicalName: typeof value === 'string' ? value : words,
    })),
  ]);
  return {
    query,
    entityMatches: Object.fromEntries(entities.map((entity) => [entity, matchesOf(entity).map(({ value }) => value)])),
    fullEntityMatches: Object.fromEntries(fullMatches),
    intentMatches: { summary: [{ score: 1, intent }] },
  };
}
