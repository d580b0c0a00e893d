/** Phrases by the intent that they express. The first phrase that matches a whole sentence counts. */
export type Forms = readonly (readonly [intent: string, phrases: readonly string[]])[];

/**
 * Sentences are tried against this table first, so "cancel it" means Cancel here, although "cancel
 * {list}" also appears under Delete Sales Records. The intents are pairs in a list and not keys of
 * an object, which lets Reply occur twice. The bare moment, amount, phone number, email and record
 * come last, so a short number can pick a result through Select before it counts as an amount.
 */
const replies: Forms = [
  ['Reply', ['<reply=YES: {yes} [{yes}] [{yes}]>', '<reply=NO: {no} [{no}]>']],
  [
    'Cancel',
    [
      '[no] (cancel|forget|stop|scrap|drop|discard) [it|that|this|about it]|never mind|nevermind|start over|start again|restart',
    ],
  ],
  [
    'Skip',
    ['skip [it|that|this|this one]|leave (it|that) (out|empty|blank)|none|nothing|no (subject|description|idea)'],
  ],
  [
    'Show More',
    [
      '[{ask}] [me] [some|any] more [of them|results]|[{ask}] [the] next (page|ones|ten)|[{ask}] the (rest|others)|what else [is there]',
    ],
  ],
  ['Select', ['[{ask}|select|choose|take|pick|i mean|i meant] {one}|{shortNumber}']],
  ['Filter Sales Records', ['(and|just|only|what about|how about) {conditions}']],
  ['Reply', ['{moment}', '{amount}', '{phoneNumber}|{email}', '{record}']],
];

/**
 * Where the words name no type of record, the verb sets it: "who works at" gives contacts with the
 * company as parent, and "what closes" gives opportunities. Tags can be nested, so "did i meet" in
 * "who did i meet" marks both the past and the type appointments. As "{ask}" is optional before
 * "{list}", naming a list is enough to get it.
 */
const finding: Forms = [
  ['Help', ['help [me]|what can (you do|i say|i ask|i do)|how does this work']],
  [
    'Sales Briefing',
    [
      'start my day|[{ask}] [{mine}|the|a] [sales|daily] briefing|brief me|how does my day look|what does my day look like',
    ],
  ],
  ['Count Sales Records', ['<ask: how many|count|what is the number of> {list}']],
  [
    'Get Sales Records',
    [
      '[{ask}] [{mine}|our|the] [sales] <type=pipeline: pipeline>|<ask: how is|what is in|what is> {mine} <type=pipeline: pipeline>',
      '[{ask}] {list}',
      '<ask: what|which|what are|where are|who are|do (i|we) have|have (i|we) got|are there|is there|i need> {list}',
      "<ask: what|who> 's <next: next>",
      '<ask: who> <type=contacts: works|is> (at|for|in) {parent=company}',
      '<ask: who> <type=contacts: do i know> (at|in) {parent=company}',
      '<ask: what> <type=opportunities: closes|close|is closing|deals close> {dateFilter}',
      "<ask: what> ['s] <type=tasks: due> {dateFilter}|<ask: what> 's <type=tasks: <overdue: overdue>>",
      '<ask: what> (<past: <type=appointments: did i do> {dateFilter}>|<past: <type=appointments: did i have> {dateFilter}>)',
      '<ask: who> <past: <type=appointments: did i (see|meet|visit)> {dateFilter}>',
      "<ask: what> (<type=appointments: do i have|have i got|have i|is> [on|planned|scheduled|coming up] {dateFilter}|<type=appointments: 's on|'s happening|'s up|'s planned> {dateFilter})",
      '[{ask}] [{mine}|the] <type=appointments: agenda|calendar|schedule|diary|day> [{dateFilter}]',
      '[is there] <type=appointments: anything [on|planned]> {dateFilter}',
      '<ask: who is> {record}|[{ask}] [the] {record}|[{ask}] [the] {type} {record}',
    ],
  ],
];

/**
 * Words such as "his" or "there" point to a record from earlier in the conversation. "Who works
 * there" gives the type contacts and the pronoun "there", with no company in the sentence itself.
 * These phrases precede the general ones in "finding", which would otherwise get the first chance
 * at the same sentence.
 */
const context: Forms = [
  [
    'Get In Context',
    [
      '[{ask}|<ask: what are|who are>] {his} [{qualities}] {type} [{conditions}]',
      '<ask: does|do> {he} have [any] [{qualities}] {type} [{conditions}]',
      '<ask: who> <type=contacts: works> <pronoun=there: there>',
      '[{ask}] {his} {child}',
    ],
  ],
  ['Get Sales Records', ["[{ask}] [{every}] {child} [(of|for|on|about|from) {object}]|[{ask}] {record} ['s] {child}"]],
  [
    'Filter Sales Records',
    [
      '[{ask}] (only|just) [the ones|those|them|the|these] {conditions}|[the ones|those] {conditions}',
      '(what about|how about) {conditions}|(what about|how about) {record}',
    ],
  ],
];

/**
 * A question word can stand for a field, and the rest of the sentence decides which: "when" gives
 * StartDate on its own, CloseDate before "does" or "will" and a final "close", and DueDate with a
 * final "due". Other phrases read the name of the field through "{field}".
 */
const fields: Forms = [
  [
    'Get Fields',
    [
      "<ask: what|who|when|where> 's {his} {field}|{his} {field}",
      "[{ask}|<ask: what|who|when> 's] {object} 's {field}|[{ask}|<ask: what|who|when> 's] [the] {record} {field}",
      "[{ask}|<ask: what|who|when> 's] the {field} (of|for) {object}",
      "<ask: <field=StartDate: when>> 's {object}|<ask: <field=StartDate: what time>> 's {object}",
      '<ask: <field=CloseDate: when>> (does|will) {object} close',
      "<ask: <field=DueDate: when>> 's {object} due",
      '<ask: <field=Owner: who>> owns {object}',
      "<ask: <field=Amount: how much>> 's {object} [worth]|<ask: what> 's {object} <field=Amount: worth>",
      "<ask: <field=Location: where>> 's {object}",
      "<ask: <field=Contact: who>> 's {object} (with|for)|<ask: <field=Contact: who> am i (meeting|seeing)> <next: next>",
      '<ask: what does> {he} <field=JobTitle: do>',
      '<ask: <field=Account: where>> does {he} work',
    ],
  ],
];

/**
 * The outer parentheses must stay, because this text is pasted into longer phrases, and a bare "|"
 * would split the whole phrase into alternatives.
 */
const create = '(create|add|make|set up|set|schedule|book|arrange|plan|new|log|open|start|put in|i need|i have)';
/**
 * Both groups are optional, so "add task", "add a task" and "add a new task" all fit the same
 * phrase.
 */
const a = '[a|an|another|the|my] [new|quick]';
/**
 * The preposition is required, so a customer's name directly after the type doesn't fit this part.
 */
const forCustomer = '(with|for|at|to|in) ({parent=customer}|{him}|{one})';
/**
 * The customer may stand before or after the time, as in "with Ronan tomorrow" and "tomorrow with
 * Ronan". All three parts are optional, so phrases that contain this still match without any
 * details.
 */
const details = `[${forCustomer}] [{moment}] [${forCustomer}]`;

/**
 * The order separates reports from plans. "Log a visit" matches the phrase for callReports before
 * the one with "{appointment}", although "log" is also one of the verbs in "create". With other
 * verbs, the word "report" is needed: "add a visit report" gives callReports, and "book a visit"
 * goes on to the appointments.
 */
const creating: Forms = [
  [
    'Create Sales Records',
    [
      `${create} ${a} <type=tasks: task|to-do|todo|reminder> ${details} [(to|:|about|called|saying|for|that) {text} [{moment}]]`,
      '<type=tasks: remind me> [{moment}] (to|about|that|of) {text} [{moment}]',
      '<type=tasks: remember> to {text} [{moment}]',
      `log ${a} <type=callReports: (call|visit|meeting) [report]> ${details} [(:|about|saying) {message}]`,
      `${create} ${a} <type=callReports: (call|visit) report> ${details} [(:|about|saying) {message}]`,
      `${create} ${a} {appointment} ${details} [(to|:|about|called|regarding|on|for) {text} [{moment}]]`,
      `<type=appointments: meet|visit|see> {parent=customer} {moment} [(to|:|about|regarding) {text}]`,
      `[(add|create|make|write|leave|take|put)] ${a} <child=Note: note> [(for|to|on|about|with|in) {object}] [(:|saying|that|that says) {message}]`,
      `${create} ${a} <type=opportunities: deal|opportunity> [{dealDetails}]`,
      `${create} ${a} <type=accounts: account|customer|client|company> [(called|named|:) {newName} [in {town}]]`,
      `${create} ${a} <type=contacts: contact|person> [(called|named|:) {newName}] [(at|for|from|with|to) {parent=company}]`,
      `${create} ${a} <type=contacts: contact|person> (at|for|from|with|to) {parent=company} (called|named|:) {newName}`,
      `${create} ${a} <type=leads: lead> [(called|named|:) {newName}] [(at|for|from|with) {parent=customer}]`,
    ],
  ],
  [
    'Create Sales Records',
    [
      '<followup=Followup: follow up> [(on|to) [{mine}|the|our] [<next=last: last|latest>] {appointment} [with {parent=customer}]|(with|on) {parent=customer}]',
      `${create} ${a} <followup=Followup: follow up> [{type}] [(to|for|on) {object}]`,
    ],
  ],
  ['Attach File', ['(attach|upload|add) [a|the|this] <child=Attachment: file|document|photo|picture> [to {object}]']],
  ['Scan Card', ['scan [a|the|this] [business] card']],
];

/**
 * The single "new" tag wraps all alternatives, so whichever one matches is stored under the same
 * name. The message admits free text for fields that hold no time, amount, number or address.
 */
const newValue = '<new: {moment}|{amount}|{phoneNumber}|{email}|{message}>';

/**
 * The phrases differ in how much they say about the new value. "Move {object} to" accepts a moment
 * alone, while naming a field allows whatever "newValue" does. Those that end the update list,
 * such as "edit {object}", have no "new" tag and merely identify what to change.
 */
const changing: Forms = [
  [
    'Update Sales Records',
    [
      '(move|reschedule|postpone|push|shift|bring|change) {object} [back|forward|out] (to|until|till|for) <new: {moment}>',
      '[no] (make|set|change|put) {it} [to] <new: {moment}|{amount}|{clock}>',
      '(no|nope|sorry|actually|wait) [sorry|actually|wait] [i mean|i meant|make it] <new: {moment}|{amount}>',
      `(change|set|update|make|put) (the|{his}) {field} [(of|for|on) {object}] (to|as|at) ${newValue}`,
      `(change|set|update|make|put) {object} 's {field} (to|as|at) ${newValue}`,
      '(mark|set) {object} [as] <new: <completed: done|completed|complete|finished>|<won: won>|<lost: lost>>',
      '(complete|finish|tick off) {object}',
      '<field=Subject: call|rename|name> {it} [to] <new: {message}>',
      '(edit|change|update|reschedule|move|postpone) {object}|(edit|change|update) {his} {field}|(edit|change|update) the {field}',
    ],
  ],
  ['Delete Sales Records', ['(delete|remove|erase) {object}|cancel {list}']],
];

const about = '[(that|saying|about|to say|regarding|:) {message}]';
/**
 * The last alternative finds a person without a name: "the contact at" a company gives the type
 * contacts and the company as parent. The parentheses keep these alternatives together inside the
 * longer phrases.
 */
const whom =
  '({phoneNumber}|{email}|{customer}|{him}|{it}|{one}|[my|the] <type=contacts: contact> at {parent=company})';

/**
 * The same recipients are accepted for calls, texts and emails, so a match doesn't prove that the
 * recipient suits the channel: "email" can be followed by a phone number.
 */
const contacting: Forms = [
  ['Call', [`(call|phone|ring|dial) ${whom} [back|up] ${about}|give ${whom} a (call|ring)`]],
  [
    'Send SMS',
    [
      `(text|sms|message) ${whom} ${about}|send (a text|an sms|a message|a text message) to ${whom} ${about}|send ${whom} a (text|message) ${about}`,
    ],
  ],
  [
    'Send Email',
    [
      `(email|e-mail|mail|write to) ${whom} ${about}|(send|write) an email to ${whom} ${about}|send ${whom} an email ${about}`,
    ],
  ],
];

/**
 * The order of these tables matters, as the first matching phrase decides the intent. For example,
 * "call it the reference visit" renames a record because "changing" precedes "contacting", which
 * also accepts "call {it}". Before moving a table or adding a broad phrase, check which later
 * phrases would lose their sentences to it.
 */
export const forms: Forms = [...replies, ...creating, ...changing, ...contacting, ...context, ...finding, ...fields];
