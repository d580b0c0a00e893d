import type { Phrases } from './phrases.ts';

/** Other forms of questions. They're replaced before all others, and one after the other. */
export const questionForms: Phrases = {
  '{question}': [
    '[good] (morning|afternoon|evening|hi|hiya|howya|hey|hello|anyway|move on|moving on|listen|look|quick question|sorry|thanks|thank you|cheers|great|grand|perfect|lovely) [there|again|a lot], {question}',
    '(tell me|remind me|let me know|find out|i (need|want) to know|do you [happen to] know|any idea|i was wondering) {question}',
    '{question}, (again|instead|anyway|so)',
  ],
  '{question} {exactDay}': ['{question} {exactDay} then'],
  '{question} there': ['{question} there then'],
  '{myQuestion} {exactDay}': ['[on] {exactDay}, {myQuestion}'],
  'how many of them are {state}': ['how many are [still|already] {state}'],
  '{text} have open deals': [
    '{text} have (something|anything) (open|going) [on] [(with|for) us]',
    '{text} have (something|anything) [on] in the pipeline',
  ],
  '{text} have no open deals': ['{text} have nothing (open|going) [on] [(with|for) us]'],
  'customers that are {word}': [
    '(which|what|list|(show|give|find) [me]) [a list of] [all] [the|my] {word} [that] (i|we) (sell|supply|deliver) to',
  ],
  'which of them have …': [
    '(do|does|have|has) any [of (them|those|these)] (have|got) …',
    '(have|has) any of (them|those|these) …',
  ],
  'list my …': ['name my …'],
  'list …': ['what are the names of [the] …', '(tell|give|get) me the names of [the] …'],
  'only the ones …': ['(show|give|list) [me] [just|only] the ones …'],
  'only …': ['(show|give|list|leave|keep) [me] (just|only) …'],
  'am I …': ["[can you|could you|will you] (check|see|look|tell me|let me know) (if|whether) i'm …"],
  'are we …': ["[can you|could you|will you] (check|see|look|tell me|let me know) (if|whether) we're …"],
  '{ask} am I …': ["{ask} i'm …"],
  '{ask} do I have …': ['{ask} (i|we) have …'],
  '{ask} is it': ['{ask} (it|that) (is|was)'],
  '{ask} is {record}': ['{ask} {record} (is|was|are)'],
  '{records} {exactDay}': ["{exactDay}'s {records}"],
  '{text} {at} …': ['{text} {at} [the] (county|co.|co) …'],
  '{text} the managing director …': ['{text} the (boss|md) …'],
  '{text} with {name}': ['{text} with the {name} (people|lads|crowd|guys|folks)'],
  '{text} closing …': ['{text} with a (close|closing) date …'],
  '{text} closing before today': [
    '{text} (closing|closed) in the past',
    '{text} with a (close|closing) date in the past',
  ],
  '{text} due …': ['{text} with a due date …'],
  '{text} from the {leadSource} …': ['{text} (off|out of|through|via) [the|our] {leadSource} […]'],
  '{text} created before {age} ago': ['{text} [that are|which are] older than {age}'],
  "{thing} haven't I contacted …": [
    "{thing} (haven't (i|we)|(i|we) haven't|have (i|we) not) (been in touch with|been in contact with|been on to|touched base with) …",
  ],
  '{thing} {notSeen} in {age}': ['{thing} {notSeen} (for|in) (more than|over|at least) {age}'],
  '{thing} {notSeen} in 3 months': ['{thing} {notSeen} (for|in) (ages|ever|[a] [good|long] (time|while))'],
};

/** Questions that sound like a request or a report. They're read before requests. */
export const hiddenQuestions: Phrases = {
  'customers in {word} {day}': [
    "(i'm|i'll be|(i|we) (have|need) to be|{must} be) in {word} [{day}], (who (can|should|could) (i|we) {dropIn} [there]|who's there|who do (i|we) know there)",
    "[(i|we) (want|need|plan|have) to|(i'd|we'd) like to] (visit|see|meet|call to) ([a few] (people|customers)|someone|somebody|a customer) in {word} [{day}], [who (should|can|could) (i|we) (see|visit|meet)|who's there]",
  ],
  'show me {plannedMeeting}': ["(i'm|we're) [now|just] (at|in) {plannedMeeting} [now|today]"],
  "what's the total": [
    '(add|sum|total) up [all] (the|my|our|those|these|them) [{word}]',
    '(add|sum) (them|these|those|it|that) [all] up',
  ],
  'when is {plannedMeeting}': ['[can i] make [it to] {plannedMeeting}'],
  'show me the {position} …': ['read [me] [out] the {position} […]'],
};

/** Questions that don't name a type of record, or name it in an unusual place. */
export const questions: Phrases = {
  // Tasks and calls
  'overdue tasks': [
    '[is there] anything else overdue',
    '(what|which tasks|anything|any tasks) (am i|are we) (late|behind) (with|on)',
    '(am i|are we) (late|behind|overdue) (with|on) (anything|something|any tasks)',
    '(show|list|any) [me] [my|the] overdue',
  ],
  "what's on {exactDay}": ['what else {haveWe} [on] for {exactDay}'],
  'open tasks due {period}': [
    '[is there] anything else due {period}',
    'what (should|do|must|can) (i|we) (do|start with|tackle) first [{period}]',
    'what (needs|has) (doing|finishing|to be done|to get done) [{period}]',
    '(did|have) (i|we) (finish|finished|complete|completed|do|done) (everything|all my tasks) [{period}]',
    '(is|are) (everything|all my tasks) (done|finished|complete) [for] [{period}]',
    "(what's|what {haveWe}) [left|else|still] on (my|the) [to-do|to do] list [{period}]",
    '(what|which|any) jobs ({haveWe}|are there|are) [{period}]',
  ],
  '{askFor} tasks …': ['{askFor} [open] (follow-ups|follow ups) […]'],
  'open tasks for …': [
    'what (did|do|have) (i|we) [still] (promise|promised|owe) …',
    "(what's|what|anything|something) [{haveWe}] [still] [left] (to do|to finish|to be done|outstanding|pending) (for|with|at|about) …",
    '[is there|{haveWe}] (what|anything|something) [else] [do|should|must|have] (i|we) [still] [have|need|got|must|should] [to] do (for|with|about) …',
    '(do|have) (i|we) [have|need|got] to do (anything|something) (for|with|about) …',
    'what else ({haveWe}|is there) [to do] for …',
  ],
  'calls to make {period}': [
    '(who|anyone|anybody) [else] (do|have|must|should) (i|we) [still] [have|need|got] [to] (ring|call|phone) [back] [{period}]',
    'do (i|we) (have|need) to (ring|call|phone) (anyone|anybody|someone|somebody) [back] [{period}]',
    '(what|which|any) calls [{haveWe}] to make [{period}]',
  ],

  // Reports and notes
  'call reports {period}': [
    'who (called|rang|phoned) [me|us] [up] {period}',
    '(did|has) (anyone|anybody|someone|somebody) (call|called|ring|rung|phone|phoned) [me|us] [back|up] [{period}]',
  ],
  'call reports with {whom} {period}': [
    '(did|have) (i|we) [ever|already] (talk to|talked to|speak to|spoke to|spoken to|ring|rung|phone|phoned|call|called) {whom} [back] [yet|already|lately|recently] [{period}]',
  ],
  '{askFor} call reports {period}': ['{askFor} reports {period}'],
  "what's their phone number": ['how (do|can) (i|we) (reach|contact|get hold of|get in touch with) (him|her|them)'],
  'phone number of {customer}': [
    '[i] need (a word with|to talk to|to speak to|to get hold of) {customer}, [have (we|you)|do (we|you) have|have you] [got] (a|the|any) [phone|mobile] number [for (him|her|them)]',
    'how (do|can) (i|we) (reach|contact|get hold of|get in touch with) {customer}',
  ],
  'call reports with {whom}': ['(did|has) {whom} (call|called|ring|rung|phone|phoned) [me|us] [back] [yet]'],
  'call reports {exactDay}': ["{exactDay}'s reports"],
  'visit reports with {whom}': [
    'what did {whom} (say|want|need|ask for|tell me|tell us|think) [[the] last time|last]',
    '(how did|what happened (at|in|on|during)) {pastMeeting} (to|with|at|in) {whom} [go]',
    'what did (i|we) [last] (talk|speak|chat|discuss|agree|say) [about] [[the] last time] (to|with|at|in) {whom} [about] [[the] last time|last]',
    'what was [last] (said|discussed|agreed|decided) [(at|in|on|during) {pastMeeting}] (to|with|at|in) {whom}',
    'what was the last thing [that] (i|we) (talked|spoke|chatted|discussed) [about] with {whom} [about]',
  ],
  'visit reports with {whom} about {thing}': [
    'what did {whom} (say|tell me|tell us|think|want) (about|of|on|regarding) {thing}',
    'what did (i|we) (say|agree|discuss|decide|talk about) with {whom} (about|on|regarding) {thing}',
  ],
  'visit reports with them': [
    'what did (i|we) [last] (talk about|discuss|agree|say) [(with|to) (him|her|them)] [[the] last time|last]',
    'what was [last] (said|discussed|agreed|decided) [[the] last time]',
    'what was the last thing [that] (we|i) (talked|spoke|chatted) [to (him|her|them)] about',
  ],
  'notes for {whom}': ['what did (i|we) [last] (write|note|put|jot) [down] (about|on|for) {whom} [[the] last time]'],
  'notes for …': [
    '[(show|tell|find) [me]] what (i|we) (wrote|noted|put) [down] (about|on|for) …',
    'what did (i|we) [last] (write|note|put|jot) [down] (about|on|for) …',
    "(what's|what was) the last (thing|note) [that] (i|we) (noted|wrote|made|put) [down] (about|on|for) …",
  ],
  'notes for them': ['what (do|did) (i|we) (know|have) (about|on) (him|her|them)'],

  // Appointments
  "what's my first meeting {otherDay}": ["what's [up|on] first [on] {otherDay}"],
  'What is my next appointment {period}': [
    "what's ([up] first|happening next) [{period}]",
    "who's [up] next [{period}]",
    "who's [my|up|on] first [one] [{period}]",
    'who (am i|are we|{haveWe}) [seeing|meeting|visiting] [on|up] first [one] [{period}]',
    "(i'm|we're) [running|going to be] late for (my|the) next one [{period}]",
    "where's (the|my) next one [{period}]",
    'where (do|have) (i|we) [have|need|got] to (be|go) next [{period}]',
  ],
  'when am I next {at} …': ["when's the next time [that] (i|we|i'm|we're|i'll|we'll) [going to] [be] {at} …"],
  'next appointment with {whom}': [
    "when's the next time [that] (i|we|i'm|we're) (see|seeing|meet|meeting|visit|visiting) {whom}",
  ],
  'next appointment with them': ["when's the next time"],
  'appointments with {name} {moment}': [
    '(what has|what does) {name} [got|have] on [{moment}]',
    'is {name} (free|busy|available|around|off) [{moment}]',
  ],
  'appointments with them {period}': [
    "(what's|what does|what do|what have) (he|she|they) [got|have] (coming up|on|scheduled|planned) [{period}]",
  ],
  'appointments …': ["what's coming up […]"],
  'appointments {period}': ["(i'm|i'll be|i am) (sick|away) {period}"],
  'do I have anything with {customer} {period}': [
    '({haveWe}|is there) anything [on|planned|booked] for {customer} {period}',
  ],
  'what do I have that day': ["(what else's|what else {haveWe}) [on] that day"],
  'am I {busyOrFree} {moment}': ["i'm {busyOrFree} {moment}, [right|am i right|is that right|am i|aren't i]"],
  'am I free {moment}': [
    "[what's|when's|find|show me|any] [my|the|a|an] [next] free (slot|hour|time|slots) {moment}",

    '(have (i|we)|do (i|we) have) [got] [any] time [for {thing}] {moment}',
    'is {moment} (free|off)',
  ],
  "what's on {period}": [
    "what's (the|my|our) plan [for] [{period}]",
    '[give me|show me] [a|the] (rundown|overview|summary) (of|for) [my] {period}',
    'am i (double|over) booked {period}',
    '(go|jump|switch|skip) to {period}',
  ],
  "what's on today": ['my day'],
  "what's on in {monthName}": ["(how's|how does) {monthName} [look|looking]"],
  "what's on this {partOfDay}": [
    "(what's|how's|what does|how does|what) (my|the) {partOfDay} [look|looks|looking] [like]",
  ],
  '{question} this afternoon': ['{question} after lunch [today]'],
  "what's my first meeting {period}": ['(what time|when) (do|am|will) i (start|starting|begin|beginning) {period}'],
  "what's my first meeting today": ['(what time|when) (do|am|will) i (start|starting|begin|beginning)'],
  "what's my last meeting {period}": [
    '(what time|when|how late) (do|am|will) i (finish|finishing|finished|done|be done|working) {period}',
  ],
  "what's my last meeting today": [
    '(what time|when|how late) (do|am|will) i (finish|finishing|finished|done|be done|working)',
  ],
  '{askIs} my {position} {plainMeeting} {exactDay}': ["{askIs} {exactDay}'s {position} {plainMeeting} [with]"],
  '{askIs} the {thing} meeting {period}': ['{askIs} (the|my|our) {thing} thing [at|on|with] [{period}]'],
  '{question} demonstration appointment …': ['{question} (demo|demos) […]'],
  'when does it start': ['(when|what time) (do|have) (i|we) [have|need|got] to be there'],
  'when am I in …': [
    '(what time|when) do (i|we) (need|have) to be (in|at) …',
    '(what time|when|where) have (i|we) [got] to be (in|at) …',
  ],
  "where's my meeting {moment}": ['where (am i|(do|have) i [have|need] to be) {moment}'],
  'where is it': ['where (am i going|are we going|do (i|we) (have|need) to (go|be))'],
  'when is it': ['(when|what time) is (it|that|this) on', 'is (it|that) (before|after) …'],
  'who is it with': [
    'who (was|is|got|has been) invited',
    'who will (i|we) be (talking|speaking) (to|with) [there]',
    'who did (i|we) (meet|see|talk to|speak to|speak with) [there|then]',
    "who's (on|behind) (it|that|this) [one|deal]",
  ],
  'who is coming …': ['who else is (coming|going|attending) […]'],
  'who is the {position} one with': [
    "who's the {position} with",
    'whose [deal|job|lead|task] is the {position} [one]',
    'with (who|whom) (is|was) the {position} one',
  ],
  'contacts {at} …': ['[show me] [all] (everyone|everybody|the people|people|anyone) (i|we) know {at} …'],
  'who did I meet {period}': [
    '(which|what) [of (my|our)] (customers|clients|accounts|companies|prospects|people|contacts) (did|have) (i|we) (visit|visited|see|seen|meet|met) [{period}]',
    'who (was|were) (i|we) (talking|speaking|chatting) (to|with) [{period}]',
  ],

  // The last contact
  'what was my last meeting with {customer}': [
    'where did (i|we) [last] (meet|see) [the (people|lads|crowd|guys) (from|at|in)] {customer} [last]',
  ],
  'who was my last meeting with': [
    'who did (i|we) last (meet|see|visit|talk to|speak to|speak with)',
    'who did (i|we) (meet|see|visit|talk to|speak to|speak with) last',
    'who was the last (person|one|customer) (i|we) (met|saw|visited) [with]',
  ],
  'what was my last meeting …': [
    '[(open|show|tell|give) [me]] [my|our|the] (last|previous|most recent) appointment […]',
  ],
  'when was my last meeting in {word}': [
    'who was the last (person|one|customer) (i|we) (met|saw|visited) in {word}',
    'who did (i|we) last (meet|see|visit) in {word}',
    "[when was|when's] [the] last time [that] (i|we) (was|were) in {word}",
    'how long (is it|has it been) since (i|we) (was|were) [last] in {word}',
    'when (was|were) (i|we) last in {word}',
  ],
  'when was {we} last {met} {customer}': [
    "(when was|when's) the last time [that] {we} [was|were] {met} {customer}",
    'how long (is it|has it been) since {we} [was|were] [last] {met} {customer}',
    'when {we} [was|were] last {met} {customer}',
  ],
  'when was I last there': ['when (was|were) (i|we) there last'],
  'when did I last {see} {whom}': ['when did (i|we) {see} {whom} last'],
  'when did we last contact them': ['when (was|were) (he|she|they|it) last (visited|called|contacted|seen)'],
  'when did we last contact {whom}': [
    'when (was|were) (i|we) last in touch with {whom}',
    '(has|have) (anyone|anybody|somebody|we|i) been in touch with {whom} [lately|recently|yet]',
    "(when was|when's) the last time [that] (anyone|anybody|somebody) [was|has] {met} {whom}",
    'when did (anyone|anybody|somebody) last (see|meet|visit|call|contact|talk to|speak to) {whom}',
    'when (was|were) {whom} last (visited|called|contacted|seen)',
    'what was the last thing (i|we) did (with|for|at) {whom}',
  ],
  'did I visit …': ['have (i|we) ever (met|seen|visited|been (to|in|at|with)) …'],
  "{customers} I haven't visited {period}": [
    '{customers} (with no|without [a|any]) (visit|visits|meeting|meetings|contact|call|calls) {period}',
  ],

  // Deals
  'open deals with {customer}': [
    "(i'm|we're) (at|in|with|outside) {customer} [now], (what's|what {haveWe}) open",
    "(what does|what's|what have) {customer} [got|have] open [with us]",
  ],
  'open deals with them': ["(what's|what does|what do|what have) (he|she|they) [got|have] open [with us]"],
  'open deals with …': [
    "(what's|what {haveWe}) (open|going|going on) (with|for|at) …",
    '({haveWe}|is there) anything going [on] (with|for|at) …',
    'what (do|are) (i|we) (sell|selling|quote|quoting|offer|offering) [to] …',
  ],
  'deals with …': ['what (did|have) (i|we) (quote|quoted|offer|offered) …'],
  'how much are my open deals closing {period}': [
    'how much [business|money] (is|are) (due|going|expected|set|supposed) to close [{period}]',
    'how much ({haveWe}|is|is there) (in|on) (the|my|our) pipeline {period}',
  ],
  'how much are my open deals for …': ['how much ({haveWe}|is|is there) (in|on) (the|my|our) pipeline for …'],
  'how much are my open deals with …': ['how much ({haveWe}|is) (in|on) (the|my|our) pipeline (with|for|at) …'],
  'how much are the open deals with …': ['how much {haveWe} (open|going) (with|for|at) …'],
  'my open deals {at} {customer}': ["[show me|what's|how's] (my|our|the) pipeline {at} {customer}"],
  'how much are my deals in {stage} …': [
    "(how much's|how much {haveWe}|how much (money|business) is) [there] [money|business] (in|at) {stage} […]",
    "(what's|what is) the [total] (value|worth) of (everything|all|what) [(i|we) have|i've|we've] [got] (in|at) {stage} […]",
  ],
  "what's the {size} deal in {stage}": ["what's the {size} [one] (in|at) {stage}"],
  'deals in {stage} …': ["what's [stuck] (in|at) {stage} […]"],
  '{askFor} open deals closing before today': [
    '[{askFor}] overdue (deals|opportunities)',
    '{askFor} (deals|opportunities) [that] are (overdue|late)',
    "[{askFor}] (deals|opportunities) [that|which] (should have|should've|were (due|supposed|meant) to) [have|be|been] (close|closed) [by now|already]",
  ],
  '{question} closing in the next 30 days': ['{question} (close|closes|closing) (soon|shortly)'],
  'which closes first': ['which [one|of them|of those] is (closest|nearest) to (closing|close)'],
  'which deal closes first': [
    "what's next to close",
    '(which|what) (deal|opportunity|one) is (due|going|expected) to close (first|next)',
  ],
  "what's the status": [
    '(has|is|was) (it|that|this) [been] (done|finished|completed|sent|signed|won|lost|canceled|cancelled) [yet]',
  ],
  "what's the status of the {position} one": [
    '(has|is|was) the {position} [one] [been] (done|finished|completed|sent|signed|canceled|cancelled) [yet]',
  ],
  "what's the status of the {subject} deal": [
    'has the {subject} been (signed|won|lost|closed|approved) [yet]',
    'did (i|we) (win|lose|get) the {subject}',
  ],
  'closed deals {period}': ['did (anything|something|any|any deals) close [{period}]'],
  'oldest open {records}': ['(which|what) {records} (have|are) [been] open [the] longest'],
  'the last deal we won with {whom}': ['what did (i|we) [last] sell {whom} [last]'],
  'the last deal we won …': [
    "[what's|what was] (my|our|the) last (thing|deal|job) (i|we) (sold|won) […]",
    "[what's|what was] (my|our|the) last won (deal|opportunity|one) […]",
    'when did (i|we) last (win|close|sell) (a deal|any deal|an opportunity|anything) […]',
    'when did (i|we) (win|close|sell) (my|our|the) last (deal|opportunity|one) […]',
  ],
  'the last deal we lost …': [
    "[what's|what was] (my|our|the) last lost (deal|opportunity|one) […]",
    'when did (i|we) last lose (a deal|any deal|an opportunity|anything) […]',
  ],
  "what's the {size} deal": ['[show me] [the|my|our] {size} deal [in (the|my|our) pipeline]'],
  "what's the {subject} deal for {customer} worth": [
    "what's the {subject} (for|at|with|in|of) {customer} worth",
    'how much is the {subject} [worth] (for|at|with|in|of) {customer} [worth]',
    "what's the (value|amount|price) of the {subject} (for|at|with|in) {customer}",
  ],
  'the {size} deal we won {period}': ["(what's|what was) (my|our|the) {size} win [{period}]"],
  'deals we won with {customer} {period}': [
    '(what|how much) (did|has|have) {customer} (spend|spent|buy|bought|order|ordered) [(with|from|off) us] [{period}]',
    '(did|has|have) {customer} [ever] (buy|bought|order|ordered) (anything|something) [(from|off) us] [{period}]',
  ],
  'deals we won with them': [
    '(did|has|have) (he|she|they) [ever|already] (buy|bought|order|ordered) [anything|something] [(from|off) us] [before|already|yet|so far]',
    'what (did|has|have) (he|she|they) [ever|already] (buy|bought|order|ordered|take|taken) [(from|off) us] [before|already|in the past|so far]',
  ],
  'deals we won with …': ['(did|have) (i|we) ever (do|done) (anything|business|work) (with|for) …'],
  'how much did we win with …': ['(how much|what) business (have|did) (i|we) (do|done) with …'],
  'deals we won {period}': [
    'how (am i|are we|have i been|have we been|did i|did we|have i|have we) (do|doing|done|get on|getting on|got on) {period}',
    '[how are|how were|how did|what are|what were|show me] (my|our|the) sales [do|doing|going|looking|look] [like] {period}',
    'who (bought|ordered) [anything|something] [(from|off) us] {period}',
    '[{askFor}] (customers|clients|accounts) [that|which|did] (i|we) [have] (won|win) [{period}]',
  ],
  'deals we lost {period}': [
    '[{askFor}] (customers|clients|accounts) [that|which|did] (i|we) [have] (lost|lose) [{period}]',
  ],
  '{howMany} did we win {period}': ['{howMany} did (i|we) close [{period}]'],
  '{records} created {period}': [
    '(what|which|how many) {records} (did (i|we) (open|start|create|add|enter)|have (i|we) (opened|started|created|added|entered)) {period}',
  ],

  // Fields of a record
  'when was {deal} created': ['when did (i|we) (start|open|create|begin|add) {deal}', 'how old is {deal}'],
  'why did we lose the {position} one': ['why (was|did) the {position} [one] [get] lost'],
  'when was it created': ['how long (has|is) (it|this|that) [been] open [now|already]'],
  'when does {record} close': ['when {record} closes'],
  "what's the source": ['(where|how) did (it|this|that) come [from|in|to us]'],
  "what's the source of the {position} one": ['(where|how) did the {position} [one] come [from|in|to us]'],
  "what's the win probability": [
    'how (sure|certain|confident|likely) (are we|am i|is it|is that) [to (win|get) (it|that|this)]',
  ],
  'what stage is {record} at': ['is {record} [still|already|now] (in|at) [the] {stage} [yet]'],
  "what's the status of the {name}": [
    '(is|was|has) the {name} [been] (won|lost|closed|signed|done|finished) [yet|already|now]',
  ],
  'is it done': ['did (i|we) [already] (do|finish|complete) (it|that) [yet|already]'],
  'How much is it': ["what's (it|that) (at|going for|up to) [now]"],
  "what's {owner} {contactDetail} …": ["(i need|i want|give me|get me|i can't find) {owner} {contactDetail} […]"],
  'who is the owner': ['who (organized|organised|set up|created|booked|arranged) (it|that|this)'],
  'who decides': ['who (decides|makes the decisions) (there|for them)'],
  "who's the main contact of it": [
    'who (do|should|can|could) (i|we) (ring|call|phone|contact|ask|talk to|speak to) (about|for|regarding) (it|that|this) [one]',
  ],
  "who's the main contact of the …": ["who's (my|our|the) contact (for|on) the …"],
  "who's the main contact of the {thing} {work}": ["who's the [{thing}] {work} (with|for)"],
  "what's the value of the {thing} {work}": ['how much (is|was) (the|that|this|my|our) [{thing}] {work} [worth|for]'],

  // Customers and people
  "what's the type of {customer}": [
    '(is|are) {customer} [already|still] (a|an) (customer|prospect) [or [a|just a] (customer|prospect)] [of ours] [now|yet|already]',
  ],
  'What type are they': [
    '(is|are) (they|it|this|that) [already|still] (a|an) (customer|prospect) [or [a|just a] (customer|prospect)] [now|yet|already]',
  ],
  'accounts {at} {customer}': [
    // The day of a visit that is still to come isn't a condition.
    '(who|which customers) [else] (can|could|should) (i|we) (visit|see|call in to|call to|drop in to|drop in on) {at} {customer} [[on] {comingDay}]',
  ],
  'accounts in {word}': [
    "(i'm|we're) [going|driving|heading|now] (to|in|near|around) {word} [{exactDay}|now], (who|what|which customers) (can|could|should) (i|we) (visit|see|call in to|drop in on)",
  ],
  '{askFor} companies in the dairy industry': ['[{askFor}] (dairies|creameries) [{haveWe}|are there]'],
  '{askFor} companies in the bakery industry': ['[{askFor}] bakeries [{haveWe}|are there]'],
  "what's {name}'s job title": ["(is|isn't) {name} [still|now|not] [the|a|an] {role} [(at|in|of|with) {customer}]"],
  "what's their {contactDetail}": ['(has|does|do|have) (he|she|they) [got|have] (a|an|any) {contactDetail}'],
  'what is the {contactDetail} of {name}': ['(has|does) {name} [got|have] (a|an|any) {contactDetail}'],
  "what's his job title": ["who's he", 'who he is', 'is he [still] [the|a|an] ({role}|boss) [there]'],
  "what's her job title": ["who's she", 'who she is', 'is she [still] [the|a|an] ({role}|boss) [there]'],
  'who is the managing director': ["[no] [who's] (the|her|his|their) boss"],
  "who's the managing director there": [
    "(who|who's) (runs|heads|in charge of) (it|that|them|the place|there)",
    "who's in charge there",
  ],
  "who's the buyer at …": [
    "[give me|who's] [the [name of the] (person|man|woman) (who|that)] [is|who|who's] (in charge of|looks after|responsible for|does|handles) [the] (buying|purchasing|procurement) (at|in|for) …",
  ],
  'contacts {department} …': [
    "(who|who's) (looks after|looking after|in charge of|runs|manages|handles|responsible for|does) [the] {department} …",
  ],
  "who's the managing director at …": ["who's in charge (at|of|in) …"],
  'only the buyers': ["[is there] (anyone|anybody|who|who's) [there] in (purchasing|procurement|buying)"],
  "who's the {role} at …": [
    "[is there|{haveWe}|do (i|we) know|any|(find|show|get|give|look up) [me]|(i'm|we're) looking for|(i|we) (need|want)] [a|an|the] {role} (at|in|for|with|of) …",
  ],
  'contacts called …': ['[(show|find|list) [me]] (everyone|everybody|anyone|anybody|people) (called|named) …'],
  'contact {name} at …': ['{name}, {role} (at|from|in|of) …', "(find|show me|look up|who's) {name} (at|from) …"],
  'who works there': [
    "who's there",
    "who else's [from|in] there",
    'who else works there',
    "(who else|who|who's) [is] involved [in (it|that)]",
    '(who|people|contacts) [else] [is|are|works|work] (at|in|for) (his|her|their) (company|firm|place)',
  ],
  'who works at {customer}': [
    "(who's|who are|who else's) (at|in) {customer}",
    'who else (from|at|in) {customer} (can|could|should) (i|we) (invite|call|ring|ask|contact|meet)',
  ],
  'Who does {name} work for': ["[find|show|open|what's|which is] {name}'s (company|firm|employer)"],
  'who does {heOrShe} work for': [
    '(which|what) (company|firm|place) (is|does) {heOrShe} (with|in|at|from|work for|working for)',
  ],
  'where is {heOrShe} based': ["where's {heOrShe}", 'where {heOrShe} is'],
  'last call report with {customer}': ['[show me] what {customer} (said|told me|wanted) [the] last time'],
  'directions to them': [
    '(take|bring|navigate) me (there|to (it|them|him|her))',
    '(navigate|directions) there',
    'how far [away] is (it|that) [from here]',
    'how (do|can) (i|we) get there',
  ],
  "where's my {exactTime} …": ['[i] need directions to my {exactTime} […]', 'directions to my {exactTime} […]'],
  'directions to …': ['how (do|can) (i|we) get to …', 'navigate to …'],

  // Items of a list
  'notes of …': ["(what's|what was|what is|do i have) the (gate|door|alarm|access|entry) code (of|for|at|in) …"],

  'the {size} one': ["(who's got|who has) the {size} (budget|amount|value|deal|order)"],
  'the biggest one': ['[show me|open] the (bigger|larger|dearer) [one]'],
  'which is the biggest': ['(which|which one) (is|was) (worth more|[the] (bigger|larger) [one])'],
  'the smallest one': ['[show me|open] the (smaller|cheaper) [one]'],
  'the hot ones': ['[show me] the hottest [one|ones|lead|leads]'],
  'only the ones unqualified': [
    '[only|just] [show me] (which|the) (one|ones) [that|which] [are|is] not [yet] qualified [yet]',
    "which ones aren't qualified [yet]",
  ],
  'the ones {haveNot} …': ['any [ones] [that|which] {haveNot} …'],
  '{my} {records} that …': ['(which|what) of {my} {records} [that|which] …'],
  '{askFor} latest leads': ['{askFor} new leads'],
  '{askFor} latest leads from the {leadSource}': ['{askFor} new leads from the {leadSource}'],
  'the top 3': ['[show me] top three'],
  'the top 5': ['[show me] top five'],
  'the top 10': ['[show me] top ten'],

  // Other questions
  'show me {record}': [
    "(i'm|we're) [running|going to be] late for {record}",
    "(i'm|we're) not (going to make|going to|making|attending) {record}",
  ],
  'show me {customer}': ['{customer} is (on the (phone|line)|calling [me]|ringing [me])'],
  'show me …': ['(brief|fill|update) me [in] (on|about) …'],
  'show me {topic}': [
    "(where are we|how are we (fixed|doing|getting on|set)|how's it going|what's (the (story|latest|status|situation|craic|update|news)|happening|going on|new|up)) (with|on|at) {topic}",
    'how {topic} is (coming along|going|getting on|doing|progressing)',
  ],
  'show it': ['(give|show|tell|get) [me] (his|her|their|its) (details|info|information)'],
  'what is new': ["(what's|anything) new {period}"],
};
