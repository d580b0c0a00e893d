import type { Phrases } from './phrases.ts';

/** Changes of records that the user names, as in "the tunnel freezer went up to 250k". */
export const changes: Phrases = {
  // Contacts and companies
  'Change the mobile of {customer} to {phone}': [
    "{customer}'s number is (wrong|old|out of date), [it's|it should be|should be] [now] {phone}",
    "{customer} (has|have|has got|'s got) a new number, [it's] {phone}",
    "{customer}'s [new] number is [now] {phone}",
    '{customer} is [now] on {phone}',
    "[[i|we] [just] (got|had) (a|an) (message|text|email|mail|call) that] {customer} [has] changed (his|her|their) number, [the new one is|it's|to] {phone}",
    "[i have|i've|i've got|here's] [the|a] new [phone|mobile] number (of|for) {customer}, [it's|is] {phone}",
  ],
  'Change the {contactField} of {customer} to {contactValue}': [
    "[the] {contactField} (of|for|at) {customer} is (wrong|not right|old|out of date), [it's|it should be|should be|the right one is] {contactValue}",
    "{customer}'s {contactField} is (wrong|not right|old|out of date), [it's|it should be|should be|the right one is] {contactValue}",
    "{customer} {contactField} is (wrong|old|out of date), [it's|it should be|should be] [now] {contactValue}",
    "{customer}'s {contactField} [has] changed, [it's] [now] {contactValue}",
    "(add|save) {customer}'s {contactField}, [it's|is] {contactValue}",
    "{customer} (has|have|has got|'s got) a new {contactField}, [it's] {contactValue}",
    '{customer} [has|have] changed (his|her|their) {contactField} to {contactValue}',
    '[the] [new] {contactField} (of|for) {customer}, [is|was|has] [now] [changed to] {contactValue}',
    'add [a|an|the] [new] {contactField}, (of|for|to) {customer}, {contactValue}',
    'add [a|an|the|this|his|her|their] [new] {contactField}, {contactValue} (to|for) {customer}',
  ],
  "Change {name}'s {contactField} to {contactValue}": [
    "{name}'s [new] {contactField} (is|has changed to) [now] {contactValue}",
  ],
  'Change the {contactField} of {name} to {contactValue}': [
    "(change|update|set) {name}'s {contactField}, [to|it's] {contactValue}",
    '(change|update|set) {name} {contactField}, [to] {contactValue}',
    '{name} [new] {contactField} [is] [now] {contactValue}',
  ],
  'Change the address of {customer} to …': [
    "{customer}'s [new] address (is|has changed to) [now] …",
    '{customer} [have|has] moved, (their|the|his|her) new address is …',
  ],
  'Change the job title of {name} to {job}': [
    '{name} (is now|is the new|has become|became|was promoted to|has been promoted to|got promoted to) [the|a|an] [new] {job} [there]',
    "{name} [has] got [a] [new] (job|role|position|promotion|promoted), [he's|she's] [now] [the|a] {job}",
    "update {name}: (he's|she's) [now] [the|a] [new] {job}",
  ],
  'Change the job title of {name} to {thing}': ['{name} is now the {thing}', '{name} is the {thing} now'],
  'Change the job title of {name} to …': [
    "{name}'s job title is [now] …",
    "(change|update|set) {name}'s (job title|title|job) to …",
  ],
  'Change the number of employees of {customer} to {anyNumber}': [
    '{customer} (has|have|employs|employ) [got] [now] [about|around] {anyNumber} {staff}',
  ],
  'Change the next step of {customer} to …': [
    '{change} the next step (of|for|with|at|on) {customer} to …',
    "{customer}'s next step is [now] [to] …",
    'the next step (for|with|at|on|of) {customer} is [now] [to] …',
  ],
  'Change the type of {customer} to {customerType}': [
    '{customer} (is|are) [now] a {customerType}',
    '(make|mark|turn|set|change) {customer} [into|as|to] [a] {customerType}',
  ],
  'Change the main contact of the account {customer} to {name}': [
    'make {name} the (main|primary) contact (of|for|at|in) {customer}',
  ],
  'Change the credit limit of {customer} to {amount}': [
    'the credit limit (of|for|at) {customer} {is} {amount}',
    '{change} the credit limit (of|for|at) {customer} {to} {amount}',
  ],

  // Names, types, places and participants
  'Change the name of {item} to …': ['(rename|change the name of) {item} (to|as) …'],
  'Change the type of {item} to {visitType}': ['(make|turn|change) {item} [into|to] a {visitType}'],
  'Change the location of {item} to {ourPlace}': [
    '{item} (is|will be) [now] (in|at) {ourPlace} (instead|now)',
    '{item} (will take place|takes place|is taking place) (in|at) {ourPlace}',
  ],
  'Change the location of {item} to {remotePlace}': [
    '{item} (is|will be|is going to be|takes place) [now|only] {remotePlace} [instead]',
    '(make|do|have|move|change) {item} [to] {remotePlace} [instead]',
  ],
  'Change the location of {meetingRecord} to {ourPlace}': ['{meetingRecord} (is|will be) [now] (in|at) {ourPlace}.'],
  'Change the location of {meetingRecord} to {name}': [
    '{meetingRecord} (is|will be) [now] (in|at) {name}, [now], [not [in|at] {name2}]',
  ],
  'Change {meetingRecord} to add {addition}': ['(add|invite|bring|include) {addition} (to|in|into) {meetingRecord}'],
  'Change {deal} to add {addition}': ['(add|put) {addition} (to|on|onto|in|into) {deal}'],

  // Amounts
  'Change the amount of {item} to {amount} more': [
    '(put|bring|push|move|raise|increase|bump) {priceOf} {item} [up] by {amount}',
    '(add|put|stick) {amount} (to|on|onto) {item}',
    '{item} (is|went|has gone|is gone) up [by] {amount}',
    'make {item} {amount} (more|higher|dearer)',
  ],
  'Change the amount of {item} to {amount} less': [
    '(drop|cut|lower|reduce|knock|bring|put|take) {priceOf} {item} [down] by {amount}',
    '(knock|take|put|get) {amount} off {item}',
    '{item} (is|went|has gone|is gone) down [by] {amount}',
    'make {item} {amount} (less|lower|cheaper)',
  ],
  'Change the amount of {item} to {thousands} less': ['(knock|take|put|get) {thousands} off {item}'],
  'Change the amount of {item} to {percentage} more': [
    '(put|bring|push|move|raise|increase|bump) {priceOf} {item} [price] [up] by {percentage}',
    'add {percentage} to {item}',
    'make {item} {percentage} (more|higher|dearer)',
  ],
  'Change the amount of {item} to {percentage} less': [
    '(drop|cut|lower|reduce|knock|bring|put|take) {priceOf} {item} [price] [down] by {percentage}',
    '(knock|take|put|get) {percentage} off {item}',
    'make {item} {percentage} (less|lower|cheaper)',
  ],
  'Change the amount by {percentage} of all {thing}': [
    '(add|put|knock|take) {percentage} (on|to|onto|off|from) (all|every|each) {thing}',
  ],
  'Change the status of {item} to won and the amount to {amount}': [
    '{item} is (won|signed) (at|for) {amount}',
    '{have} won {item} (at|for) {amount}',
  ],
  'Change the status of {item} to won and the amount to {thousands}k': ['{have} won {item} (at|for) {thousands}'],
  'Change the stage of {item} to {stageName} and the amount to {amount}': [
    '{change} {item} {to} [the] {stageName} [stage] and [to|at|for] {amount}',
    '{change} {item} {to} [the] {stageName} [stage] and {change2} it {to2} {amount}',
    '{change} {item} {to} {amount} and [to|at|for] [the] {stageName} [stage]',
    '{change} {item} {to} {amount} and {change2} it {to2} [the] {stageName} [stage]',
  ],
  'Change the win probability of {item} to {thousands}%': [
    '{change} [the] [win] (probability|chance|chances|odds) (of|on|for|with) [winning] {item} {to} {thousands}',
  ],
  'Change the win probability of {item} to {percentage}': [
    '{change} [the] [win] (probability|chance|chances|odds) (of|on|for|with) [winning] {item} {to} {percentage}',
    '[the] [win] (probability|chance|chances|odds) (of|on|for|with) [winning] {item} {is} {percentage}',
    '{change} {item} {to} {percentage}',
    '{item} {is} {percentage}',
  ],
  'Change the {field} of {thing} to {fieldValue}': [
    '{change} [the] {field} (of|for|on) {thing} {to} {fieldValue}',
    '[the] {field} (of|for|on) {thing} {is} {fieldValue}',
    '{thing}: [the] {field} {is} {fieldValue}',
  ],
  'Change the amount of {deal} to {price}': ['{change} {deal} {to} {price}', '{deal} {is} {price}'],
  'Change the amount of the {single} deal {where} to {amount}': [
    '{change} the {single} {where} {to} {amount}',
    'the {single} {where} {is} {amount}',
  ],
  'Change the amount of {item} to {amount}': [
    '[{change}] {item}, {itIs} {amount}',
    '(up|{change}) {item} {to} {amount}',
    '(put|price) {item} at {amount}',
    '{item} {is} {amount} {sameTime}',
  ],
  'Change the amount of the {thing} to {amount}': ['{thing} (has gone|is gone|went) [up|down] to {amount}'],

  // Lists of values
  'Change the stage of {item} to {stageName}': [
    '{change} {item} {to} [the] {stageName} [stage]',
    '{item} {is} [the] {stageName} [stage]',
  ],
  'Change the stage of the {subject} to {stageName}': [
    '(move|push|put|set|change|bring) {subject} (to|into) [the] {stageName} [stage]',
    '{subject} {is} [the] {stageName} [stage]',
  ],
  'Change the rank of {lead} to cool': ['{change} {lead} {to} cold', '{lead} {is} cold'],
  'Change the rank of {lead} to {rank}': [
    '{change} {lead} {to} {rank}',
    '{lead} {is} {rank}',
    '(mark|make|set|put) [as] {rank} {lead}',
  ],
  'Change the priority of {item} to high': ['(make|mark) {item} [as] (a priority|urgent)', '{item} is urgent'],
  'Change the priority of {item} to medium': ["{item} isn't urgent [anymore|any more]"],
  'Change the priority of {item} to {urgency}': [
    '{change} {item} {to} {urgency} priority',
    '{item} {is} {urgency} priority',
    '(mark|make|set|put) [as] {urgency} priority {item}',
    'give {item} [a] {urgency} priority',
  ],
  'Change the priority of the {subject} task to high': [
    '(make|mark) {subject} [as] (a priority|urgent|important)',
    '{subject} is (urgent|important)',
  ],
  'Change the priority of the {subject} task to {urgency}': ['{subject} is {urgency} priority'],
  'Change the priority of {subject} to {urgency}': ['(put|mark|make|set) {subject} [as|to] {urgency} priority'],

  // Deals and leads
  'Mark the deal with {customer} as won for {price}': ['{have} won {customer} for {price}'],
  'Mark the deal with {customer} as won': [
    '{have} won {customer}',
    '{have} signed [the|a|an] (contract|deal|order|papers) (with|for|in|at) {customer}',
    '{have} (got|won|landed) the (order|contract|job|deal) (from|with|for|in|at) {customer}',
    '{customer} [has|have|just|finally] signed [the (contract|deal|order|quote|papers)] [{exactDay}]',
  ],
  'Mark {item} as won': [
    '{customer} [has|have|just|finally] signed [the (contract|deal|order|quote|papers)] for {item} [{exactDay}]',
    '{item} is [now] (in the bag|ours|done and dusted)',
    '{item} (has been|is) signed',
    '{customer} [has|have|just|finally] signed {item}',
  ],
  'Mark {item} deal with {customer} as won': ['{have} sold {item} to {customer}'],
  'Change the status of {item} deal with {customer} to lost': [
    '{customer} went (with|for|to) {someoneElse} (for|on) {item}, [mark it] [as] [lost]',
  ],
  'Change the status of the {customer} lead to retired': [
    "{customer} aren't interested [anymore|any more|any longer], (close|retire|drop|kill|bin) (the|their|that) lead",
  ],
  'Change the status of {lead} to retired': ['(retire|close|kill) {lead}'],
  'Change the status of {item} to lost, to {thing}': ['{have} lost {item} to {thing}'],
  'Change the status of {item} to lost': [
    '(they|he|she) (picked|chose|went with|took) {someoneElse} (for|on) {item}',
    '{item} (fell through|went elsewhere|went (with|to) {someoneElse}|is (gone|over|dead|not happening))',
    '{item} is (gone|over|dead), [we|i] lost it [on|to|over|because] [{thing}]',
    "{have} didn't get {item}",
  ],
  // Some deals have a comma in their name.
  'Change the status of the {single}, {single2} deal to {result}': ['{have} {result} the {single}: {single2} deal'],
  'Change the status of {item} to {result}': [
    "(close|mark|update) {item}, [because] (we've|i've|we|i) {result} it",
    '{have} {result} {item}',
    '({change}|close) {item} {to} {result}',
    '{item} {is} {result}',
  ],
  'Change the status of the {subject} deal to {result}': ['{subject} is [now] {result}'],
  'Change the status of {item} to qualified': ['qualify {item}', '{change} {item} {to} qualified'],
  'Change the status of {item} to rejected': ['reject {item}', '{item} was rejected'],

  'Mark the {listed} as completed': [
    '[the] {listed} is {done}',
    "[the] {listed}'s {done}",
    '(do|complete|finish) the {listed}',
  ],

  // Dates, times and lengths
  'Move {item} by {shift} {longer}': [
    '{item} {is} {shift} {longer}',
    '(make|add|push|move|bring) {item} {shift} {longer}',
    '{item}, make it {shift} {longer}',
    "[i|we|i'd] (need|want|prefer|like) [to have] {item} {shift} {longer}",
  ],
  'Move {item} by {length} longer': ['add {length} to {item}', '(extend|lengthen|stretch) {item} by {length}'],
  'Move {item} by an hour longer': ['(book|add|plan|allow|give me) [in] (another|an extra) hour (for|to) {item}'],
  'Move {item} by {length} shorter': ['(take|knock|cut) {length} off {item}', 'shorten {item} by {length}'],
  'Make {item} {length}': [
    '{item} (is|takes|lasts|will be|will take|will last) [only|just] {length}',
    "(i|we|i'll|we'll) need {length} for {item}",
    'make {item} {length} long',
    '(shorten|cut|extend|stretch) {item} to {length}',
  ],
  'Change the due date of {taskRecord} to {moment} and the priority to {urgency}': [
    '{reschedule} {taskRecord} {until} {moment} and [{change}] [it|the priority] {to} [a] {urgency} [priority]',
  ],
  'Change the due date of {item} to {moment}': [
    '(extend|move|push|change|shift) [out|back] the deadline (for|of|on) {item} {to} {moment}',
  ],
  'Change the close date of {deal} to {moment}': [
    '{reschedule} {deal} {until} {moment} {sameTime}',
    '{deal} {isNow} {moment}',
    "{deal} (closes|will close|is closing|won't close) {to} {moment}",
  ],
  'Change the close date of the {single} {where} to {moment}': [
    "the {single} {where} (closes|will close|is closing|won't close) {to} {moment}",
  ],
  'Change the close date of the {customer} deal to {moment}': ['{customer} [has] slipped {to} {moment}'],
  'Move the meeting with {name} {exactDay} to {moment}': [
    "{name} (can't|won't be able to) (do|make|make it) [on] {exactDay}, [can we|let's|she|he] (say|do|make it|go for|try|can do|could do|move it to) {moment} {sameTime}",
    '(move|push|shift|swap|change|switch|bring) {name} on {exactDay} to {moment}',
  ],
  'Move the meeting with {name} to {moment}': [
    '{name} (wants|would like|prefers|asked) [to] [meet|do it|have it|see me|come] {to} {moment} instead',
    "{name} (can't|won't be able to) (do|make) {time}, [can we|let's|she|he] (say|do|make it|go for|try|can do|could do|move it to|push it to) {moment} {sameTime}",
  ],
  'Push the {plainMeeting} with {name} to {moment}': [
    '{name} {statement}, (move|push|reschedule|postpone|change) (our|the|my) {plainMeeting} {to} {moment}',
    '{name} [has|wants to] (moved|move|pushed|push|postponed|postpone|brought|changed|change) (his|her|their) {plainMeeting} {to} {moment}',
  ],
  'Move {item} with {name} to {moment}': [
    '{name} [has|have|wants to|want to|asked to|needs to] (moved|move|pushed|push|postponed|postpone|brought|bring|changed|change) {item} {to} {moment} {sameTime}',
  ],
  'Push the {subject} task to {moment}': ['{subject} can wait {to} {moment}'],
  "Push {exactDay}'s {exactTime} meeting to {moment}": [
    "{reschedule} {exactDay}'s {exactTime} {until} {moment} {sameTime}",
  ],
  'Push {item} {exactTime} to {moment}': ['{reschedule} {item} {exactTime} to {moment}'],
  'Push the {name} visit on {exactDay} to {moment}': [
    "[i|we] (can't|cannot|won't|won't be able to) (make|do|get to|make it to) [the] {name} [visit|meeting] [on] {exactDay}, (put|move|push|reschedule|postpone) it {to} {moment}",
  ],
  'Push the {name} visit on {exactDay} to {moment}, {thing}': [
    "[i|we] (can't|cannot|won't|won't be able to) (make|do|get to|make it to) [the] {name} [visit|meeting] [on] {exactDay}, {thing}, (put|move|push|reschedule|postpone) it {to} {moment}",
  ],
  'Push {item} to {exactDay} at {number}': ['{reschedule} {item} {until} {exactDay} {number}'],
  'Move the {listed} to {moment}': ["[i'll|we'll] (do|leave|keep) the {listed} {to} {moment} {sameTime}"],
  'Push {taskRecord} to {moment}': ["[i'll|we'll] (do|make) {taskRecord} {to} {moment} {sameTime}"],
  'Push {item} to {moment}': [
    '{reschedule} {item} {until} {moment} {sameTime}',
    '(make|start|reschedule) {item} [start] {to} {moment} {sameTime}',
    '(put|do) {item} on {moment} instead',
    '(put|push|move) (back|off) {item} (to|until|till) {moment}',
    'leave {item} (until|till) {moment}',
    '{reschedule} the [start|starting] (time|date|day|start) (of|for) {item} to {moment} {sameTime}',
    '{item}, [can we] (make|move|push|change) (it|that) {to} {moment} {sameTime}',
    "i (can't|won't|won't be able to) (make|do|attend|get to|make it to) {item}, (put|move|push|reschedule|postpone) it {to} {moment} {sameTime}",
    '{item} {is} {moment}, not {moment2}',
    '{item} {isNow} {moment} {sameTime}',
    '[can] {item} (can wait|wait|has to move) {to} {moment} {sameTime}',
  ],
  '{change} {item} …': ['{item}, [can we] {change} (it|that) …'],

  // Tasks and appointments
  'Mark the task for {name} as completed': [
    '{have} (called|rang|phoned|emailed|spoke to|talked to) {name} [back], {tickItOff}',
  ],
  'Mark {item} for {customer} as completed': [
    '{have} (sent|posted|returned|delivered) {item} to {customer}, [{tickItOff}]',
  ],
  'Mark {everything} as completed': [
    '(mark|set|make) {everything} [as|to] {done}',
    '(tick|cross|check|strike) off {everything}',
  ],
  'Mark the {subject} task as completed and …': ['{subject} (is|are) [all|now] {done} and …'],
  'Mark the {subject} task as completed': [
    '{subject} (is|are) [all|now] {done}',
    '{have} done {subject}',
    '(tick|cross|check|strike) off {subject}',
    '(complete|finish) {subject}',
  ],
  'Mark {subject} as completed': ['mark {subject} [as] {done}'],
  'Mark {taskRecord} as completed': ['(do|close) {taskRecord}'],
  'Mark {item} as completed': [
    '{have} (sent|given|texted|emailed) {name} {item}, {tickItOff}',
    '(mark|set) {item} (as|to) {handled}',
    '{change} [the status of] {item} {to} {done}',
    '{item} (is|are|has been|have been|can be) [all|now|finally|already] ({handled}|ticked off|crossed off), [{tickItOff}]',
    '(i|we) did {item}, [{tickItOff}]',
    '{have} {handled} {item} [off|over|out|up|back], [{tickItOff}]',
    '(finished|done) with {item}',
    '(tick|cross|check|strike) off {item}',
    '(complete|finish|close out) {item}',
  ],
  // The app can only delete these.
  'cancel {salesRecord}': ['(cancel|scrap|drop) {salesRecord}'],
  'Mark {timeSlot} meeting with {customer} as canceled': [
    '{customer} [has|just] (canceled|cancelled) {timeSlot} [meeting]',
  ],
  'Mark {timeSlot} meeting as canceled': [
    '(cancel|call off|scrap) {timeSlot}',
    '{timeSlot} [has|is|was|just|got] (canceled|cancelled|off)',
  ],
  'Mark the meeting with {name} as canceled': ['{name} [has|just] (canceled|cancelled) {the} {plainMeeting}'],
  'Mark the meeting with {name} {exactDay} as canceled': [
    "[i|we|i've] [have to|need to|got to|must] cancel on {name} {exactDay}",

    "(i|we) (won't be|am not|are not) (seeing|meeting|visiting) {name} {exactDay}",
  ],
  'Mark the {plainMeeting} with {name} as canceled': ['(cancel|call off|scrap) {plainMeeting} with {name}'],
  'Mark {item} as canceled': [
    '(cancel|call off|scrap) {item}',
    '(he|she|they) [has|have|just] (canceled|cancelled) {item}',
    '{item} [has|is|was|has been|got] [now] (canceled|cancelled|called off|off)',
    "i (won't|can't|won't be able to) (make|do|attend|get to|make it to) {item}, [cancel it]",
  ],
};
