import type { Words } from './words.ts';

/** Phrases in which common words have another meaning than in `recordWords`. */
export const specialRecordWords: Words = {
  accounts: [
    '{owners} <company>',
    "<who> (haven't|didn't) (i|we)",
    '<who> have (i|we) not',
    '<who> (has|have) the most',
  ],
  nothing: [
    // A job, as in "he's the maintenance lead"
    '{leadingJob}',
    'whose <account>',
    '(is|works|working) in <accounts>',
    '(at|for|with|about|from|to) {name} <company>',
    '(no|in) <contact>',
    '<contact> (is|will be|lens|lenses)',
    '{number} <people>',
    '(i|we|to) <deal>',
    'the (first|next|last|only|other|same|new) <job(s)>',
    '<job> title',
    '<(meeting|meetings)> (room|rooms)',
    "(not|didn't|don't|haven't|(i|we) (could|can|should|might)) <visit(s)>",
    '(which|how many) … (did|have|do|should) i <visit>',
  ],
  callReports: [
    '(call|email|e-mail|visit) report(s)',
    'log (a|an|the|my|another) <call(s)>',
    '<call> … log (it|that|this)',
    '(Did|Have|Who did|Who have|What did) (i|we) [ever|already|just] <(call|ring|phone|called|phoned)>',
  ],
  appointments: [
    'next <(customer|client)>',
    'team <call(s)>',
    '<calls> to make',
    'my [{word}|{exactTime}] <call>',
    '(the|my|our) [{word}] {word} <(talk|workshop|training)>',
    'When … (the|my|our) [{word}] [{word}] <call>',
    '(What time|Where|How long) … (the|my|our) [{word}] [{word}] <call>',
    '(do i have|have i [got]|is there) (a|an|any) <call(s)>',
    '(create|add|schedule|set|book|plan|arrange|set up|put in) (a|an|the|another) [{word}] [{word}] <call(s)>',
    '(Create|Book|Schedule|Plan|Arrange|Add|Set up|Put in) (a|an|the|another) [{word}] [{word}] <(talk|review|survey|training|presentation|workshop|catch(-)up|inspection)>',
    'create (a|an) <(lunch|coffee|breakfast|dinner|demo)>',
  ],
  tasks: [
    '(a|an|another) <reminder> (for|about) the',
    'make [me] a <note> to',
    'What … <to do>',
    'what … <to (finish|complete|get done)>',
  ],
};

/** Words for types of records. */
export const recordWords: Words = {
  accounts: ['account(s)', 'prospect(s)', 'customer(s)', 'client(s)', 'company', 'companies'],
  contacts: [
    'contact(s)',
    '<who else> (is|are)',
    'people',
    'person(s)',
    '(the|that|a) [{word}] <(woman|man|lady|guy|fella|fellow|lad)>',
  ],
  opportunities: ['opportunity', 'opportunities', 'deal(s)', '(the|that|this|our) {word} [{word}] [{word}] <job(s)>'],
  leads: ['[sales] lead(s)'],
  tasks: ['task(s)', '(to do|to-do|todo) list', 'to(-)do(s)'],
  callReports: ['calls'],
  appointments: ['appointment(s)', 'meeting(s)', 'visit(s)'],
  pipeline: ['pipeline'],
};

/** Words that only imply a type, as in "what closes this month". They count if the sentence names no type. */
export const implyingWords: Words = {
  nothing: [
    '(move|reschedule|postpone) [{word}] ({shownRecord}|them|those)',
    '<(move|reschedule|postpone)> … one',
    '(see|seeing|meet|meeting|visit|visiting) <(anyone|anybody|someone|somebody)>',
  ],
  tasks: [
    '<(anything|something)> (overdue|late|urgent|important)',
    "<what's> (overdue|urgent|important)",
    '(overdue|priority) <(stuff|things)>',
    'remind me',
    'reminder',
    '<(remember|forget)> to',
    'due',
  ],
  callReports: ['off the <phone>', '<(spoke|spoken|talked|rang|phoned)> … log (it|that|this)'],
  contacts: [
    "<(who's|who are)> who",
    "<(who's|who are)> the [{word}] [{word}] {word} (at|in|for|of|there)",
    'know (anyone|anybody)',
    'who [else] works',
    'who [else] (do|am|are) (i|we) (know|talk to|talking to|speak to|speaking to|deal with|dealing with|ask for|call)',
    '<(anyone|anybody|someone|somebody|everyone|everybody) [else]> (at|from|in|near|around)',
  ],
  leads: ['(What|Anything|How many) [has|have] <(came|come) in>'],
  opportunities: [
    "(what|what's|anything|something) <open> (with|for|at|there)",
    '<selling> to',
    'closing [soon]',
    "<(everything|anything|something|what|what's)> [open] (in|at) [the] {stageName}",
    'close(s)',
    '<(i|we)> [ever|just|have|already] (win|won|lose|lost|sell|sold)',
  ],
  appointments: [
    // The "my" in "push my 2 o'clock to 3"
    '(Move|Push|Shift|Bring|Reschedule|Postpone|Change|Cancel) <(my|the)> {exactTime}',
    '(i|have i|i have|i got) <anything> (with|at|in|near)',
    '(am|are|will) <(i|we)> [be] [back] (there|in|at|with)',
    'agenda',
    'calendar',
    'diary',
    'schedule',
    'plate',
    '(any|a) <(gap(s)|slot(s)|free time)>',
    'i have <time>',
    '(am i|are we|is it|that) <(free|busy|available|away)>',
    'Is … <free>',
    '{exactDay} <(free|busy)>',
    '<(Free|Busy)>',
    'my <plan(s)>',
    '(do|will|am|did|have) (i|we) <(see|seeing|seen|meet|meeting|met|visit|visiting|visited)>',
    'meet',
    '(demo|lunch|breakfast|dinner|coffee)',
    '(move|reschedule|postpone)',
    "<(what|what's) [up] [on]> next",
    '<(when|where)> (do|will|am|are) (i|we) … (next|back)',
    '(what|anything|something) [else] [is] (on|up|planned) [on]',
    "what's [else] (on|up|planned) [on]",
    'what [else] (do|did|have) i (have|got|do|need) [got] [on]',
    '<what [else] have i [on]> [next|after|on] [{exactDay}|{exactTime}]',
    'what [else] (am|was) i (at|doing|up to)',
    'what i have [on]',
    '<anything> i (can|could)',
    "<(what|what's|anything|something)> [else|about] [on] [at] {exactTime}",
    "(where's|when's|what's|who's) <my> {exactTime}",
  ],
};

/** The same in requests for a new record. */
export const newRecordWords: Words = { appointments: ['see(ing)', 'visiting', 'book', 'pencil'] };

/** Names of records before their type, as in "move the check credit limit task to Friday". They can contain a field. */
export const describedNames: readonly string[] = [
  '(of|for|move|push|postpone|delay|bring|shift|reschedule|make|mark|change|set|show|assign|reassign) the <{name}> (task|deal|opportunity|lead)',
  // "Push the credit limit check to Friday", "mark check credit limit as done"
  '(move|push|postpone|delay|bring|shift|reschedule|mark) [the|my] <({taskVerb} [the] {field}|{field} {word})> (to|as|until|till|by|on)',
];

/** In "pencil in the boning hall people for Monday", nobody asks for a new contact. */
export const peopleWords = ['(people|person(s)|woman|man|lady|guy|fella|lad)'];

/** The owners of listed records, as in "tasks for customers in Cork" or "contacts whose account is in Cork". */
export const ownerWords = [
  '(visit|meeting|appointment|task|deal|lead) (with|to|at|for) (a|any|some) <(customer|client|company|account)> (in|around|near)',
  '(tasks|to(-)dos|deals|opportunities|leads|meetings|appointments|visits|contacts|people|reports) … (for|at|from|with|of|whose) [my|our|the|all] <(customers|clients|account(s)|companies)> [is|are] (in|around|near)',
];
