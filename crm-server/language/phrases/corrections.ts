import type { Phrases } from './phrases.ts';

/** Changes of the record that the conversation is about, often in a few words. */
export const corrections: Phrases = {
  'Undo it': ['take (it|that) back', '(put|change|set) (it|that) back'],

  'cancel it': ['(cancel|call off|scrap) (that|this|it) [one]'],

  // Results
  'Mark {it} as completed': [
    '(mark|set|put|make|change|switch) {it} [all] [as|to] {done}',
    '(complete|finish) {it}',
    '{have} (did|done|finished|sorted) {it}',
  ],
  'Mark it as completed': [
    "{have} (called|rang|phoned|emailed|texted|did|sent|finished) (him|her|them|it|that) [one], (it's|that's) {done}",
    "(it's|that's) {done}, [{tickItOff}]",
    '{tickItOff}',
  ],
  'Mark it as not started': [
    "{no} (it's|that's) not {done} [yet|actually]",
    "{no} (it|that) isn't {done} [yet|actually]",
  ],
  'Mark it as won': ["(it's|that's) [now] (in the bag|ours|done and dusted)"],
  'Mark {it} as {result}': ['{have} {result} {it}', '{change} {it} {to} {result}'],
  'Mark it as {result}': ['{itIs} {result}'],
  'Change the status of {it} to qualified': ['qualify {it}'],
  'Change the status of {it} to rejected': ['reject {it}'],
  'Change the status of {it} to retired': ['retire {it}'],

  // Amounts
  // In words, these would be times.
  'Make it 20': ['{no} twenty'],
  'Make it 30': ['{no} thirty'],
  'Make it 40': ['{no} forty'],
  'Make it 50': ['{no} fifty'],
  'Make it 60': ['{no} sixty'],
  'Make it 70': ['{no} seventy'],
  'Make it 80': ['{no} eighty'],
  'Make it 90': ['{no} ninety'],
  'Make it {exactAmount}': ["[it's|that's] (it's|that's|say|maybe|about|around|roughly|probably) {exactAmount}"],
  'Change the amount to {number}.5': ['make {it} {number} and a half'],
  'Change the amount to {amount} more': [
    '(put|bring|bump|raise|increase) {it} [up] by {amount}',
    'add {amount} [to {it}]',
    '(make {it}|{itIs}) {amount} (more|higher|dearer)',
  ],
  'Change the amount to {amount} less': [
    '(put|bring|drop|lower|reduce|cut) {it} [down] by {amount}',
    '(knock|take|shave|cut|drop) [off] {amount} [off [{it}]]',
    '(make {it}|{itIs}) {amount} (less|lower|cheaper)',
  ],
  'Change the amount to {percentage} more': ['(put|bring|bump|raise|increase) {it} [up] by {percentage}'],
  'Change the amount to {percentage} less': ['(put|bring|drop|lower|reduce|cut) {it} [down] by {percentage}'],
  'Change the amount to {amount}': [
    '({change}|get|take) {it} [up|down] (to|at) {amount}',
    '[{said}], {itIs} {amount}',
    '[{its}] (price|cost) {is} {amount}',
  ],
  'Change the amount to {thousands}': ['{itIs} worth {thousands}'],
  'Change the amount of {it} to {thousands}': [
    '(up|increase|raise|lower|reduce|bump|drop|cut) {it} [up|down] to {thousands}',
  ],
  'Change the amount of {it} to …': ['up {it} to …'],
  'Change the win probability to 50%': ["[it's|the chance is|the chances are|i'd say|at|maybe] fifty fifty"],
  'Change the win probability to {percentage}': [
    "[{itIs}|we're|with|at|make it|{change} {it} {to}] {percentage} [sure|likely|probability|chance]",
    '[the] [win] (probability|chance|chances) [is|are|of|to] {percentage}',
  ],

  // Lists of values
  'Change the stage to {stageName}': [
    '{itIs} [the] {stageName} [stage]',
    '{change} {it} {to} [the] {stageName} [stage]',
  ],
  'Change the rank to {rank} and the source to …': ['make {it} {rank}, [the] source …'],
  'Make it cool': ['{itIs} [a] cold [one|lead]', '{it} (went|gone|turned) cold'],
  'Make it {rank}': ['{itIs} [a] [really|very|pretty] {rank} [one|lead]'],
  'Change the rank of {it} to {rank}': ['(mark|make|set|change) {it} [as|to] [a] {rank} [one|lead]'],
  'Make it {priority}': ['with {priority}', '{itIs} {priority}'],
  'Make {it} {priority}': ['(mark|make|set|change|put|switch) {it} {to} [a] {priority} [one|task]'],
  'Change the priority to high': ['(make|mark) {it} [as] a priority'],
  'Change the source to web': ['{origin} (web|website|internet)'],
  'Change the source to trade show': ['{origin} [trade] (show|fair)'],
  'Change the source to referral': ['{origin} referral'],
  'Change the type to {customerType}': [
    "(it's|that's|they're) a {customerType}",
    '(make|mark|set|change) {it} [as|to|into] (a|an) {customerType}',
  ],
  'Change the type of it to {visitType}': ['(change|turn|switch) {it} (to|into) a [phone|video] {visitType} [instead]'],
  'No, a {type}': [
    '{no} (it|that|this) (should be|should have been|was (meant|supposed) to be) (a|an) {type}',
    '{no} (make|turn) {it} [into] (a|an) [new] {type} [instead]',
  ],

  // Dates, times and lengths
  'Make it {length}': ["(it's|that's|it takes|it lasts|it'll [take|be|last]) [only|just] [take] {length}"],
  'Make {it} {length}': ['(shorten|cut|extend|stretch) {it} to {length}', 'make {it} {length} long'],
  'Move {it} by {shift} {longer}': ['(make|move|push|bring) {it} {shift} {longer}'],
  'Move {it} by {length} longer': ['add {length} to {it}', '(extend|lengthen|stretch) {it} by {length}'],
  'Move {it} by {length} shorter': ['(take|knock|cut) {length} off {it}', 'shorten {it} by {length}'],
  'Move it to {moment}, {meal}': ['{no} make {it} [a] {meal} {to} {moment} [instead]'],
  'Move them to {moment}': ['(do|move) them [all|both] {to} {moment}'],
  'Move {it} to {moment}': [
    "[i'll|we'll] (do|send|finish) {it} {to} {moment} {sameTime}",
    '(leave|keep|put|set|shift|slide|bump|knock|nudge|switch) {it} {to} {moment} {sameTime}',
    '[can] {it} [can] wait {to} {moment}',
    '{change} the (time|date|day) of {it} {to} {moment}',
  ],
  'Move it to {moment}': [
    "{no} (i|we|he|she|they) can't (do|make|come at) {time}, (make|move|push) it [to] {moment}",
    '{no} (to|until|till) {moment} {sameTime}',
    '{no} i meant {moment}',
    '(he|she|they|{name}) (says|said|thinks|prefers) [that] {moment} [is|would be|suits] [him|her|them] [much] [better|best|good|fine|easier], [(move|change|push|make) it]',
    'change the (time|date|day) to {moment}',
  ],
  'Make it {moment} instead?': ['{no} [can we|could we|can you|could you] (do|say) {moment} instead'],
  'Make it {moment}': [
    "{no} [can we|could we|can you|could you|let's] (do|say) {moment}",
    '{no} (it|that) (was|should be|should have been|has to be) {moment}, [actually|sorry|though|instead]',
    "(it's|that's) {moment}, (actually|sorry|though|instead)",
    "(that's wrong|that's not right), (it's|it should be) {moment}",
    '(he|she|they|i) (said|meant) {moment}, (actually|sorry|instead)',
  ],
  'Make it {lateDay}': ['{lateDay}'],
  'move it to {monthName}': ['{no} make it {monthName}'],
  'No, {moment}': ['{moment}, (i mean|i meant|sorry|rather)'],
  'Change the close date to {moment}': [
    '{it} [now|will|should] (closes|close) {to} {moment}',
    "(it's|that's) closing {to} {moment}",
    '[we|i] [now] expect {it} to close {to} {moment}',
  ],

  // Other fields
  'call it …': ['rename {it} (to|as) …', '(change|set) {its} name (to|as) …'],
  'Change the {field} to {fieldValue}': [
    '[{its}] {field} {is} {fieldValue}',
    '[add|set|with|make|put] [a|the|its] {field} {fieldValue}',
  ],
  'Change the {field} to …': [
    '{its} {field} to …',
    '(make|put|set|up|raise|increase|lower|reduce|drop|cut) {its} {field} (to|at) …',
  ],
  'Push it back a {unit}': [
    '(push|move|put|leave|delay|postpone) {it} [back|out] [for|by] (another|one more|an extra) {unit}',
  ],
  'Push it back {shift}': ['(put|push|move) {its} (close|closing|due) date back {shift}'],
  'Change the {contactField} to {contactValue}': [
    '{its} {contactField} to {contactValue}',
    "{its} {contactField} is (wrong|not right|old|out of date), [it's|it should be|should be] [now] {contactValue}",
  ],
  'Change the mobile number to {phone}': [
    "{its} number is (wrong|old|out of date), [it's|it should be|should be] [now] {phone}",
    "{no} [that's|it's] [the|a] wrong [mobile|phone] number, (it's|it should be|should be|make it) {phone}",
  ],
  'Change their mobile number to {phone}': [
    'you can (reach|get|call) them (on|at) {phone}',
    '(he|she|they) can be (reached|contacted) (on|at) {phone}',
    "(he's|she's|they're) [now] (on|at) {phone}",
    "(he has|he's|she has|she's|they have|they've) [got] a new [mobile|phone] [number], [it's] {phone}",
  ],
  'Change the number of employees to {anyNumber}': [
    "(they have|they've|there are|it has|with|they employ|{its} {name} has) [got] [now] [about|around] {anyNumber} {staff}",
  ],
  'Change the website to …': ['{its} (website|web site|homepage) is …'],
  'Change the address to …': ['{its} [new] address (is|has changed to|changed to) [now] …'],
  'Change the location to {remotePlace}': [
    '{no} (make|do|have) {it} {remotePlace} [instead]',
    '{no} {itIs} {remotePlace} [instead]',
  ],
  'Change the location to {ourPlace}': [
    "(it's|it'll be|we're meeting) (at|in) {ourPlace}",
    '{its} (location|place|venue) (is|will be) {ourPlace}',
  ],
  'Change the job title to {job}': [
    '(make|mark) (him|her) [as] [a|the] {job}',
    "(he's|she's) (now|the|a|new) [the|a|new] [new] {job} [actually|there]",
  ],
  "It's for {customer}": ['(he|she) works (at|with|for|in) {customer}'],
  'Change the {nameField} to {name}': ['[{its}] {nameField} (is|should be) [now|actually] {name}'],
  'No, {name}': [
    '{no} (put|use|take|have) [in] {name} instead [of {name2}]',
    "{no} (it's|it should be|that's) [with|for] {name}, not [with|for] {name2}",
    '{no} (swap|switch|replace) {name2} (for|with|by) {name}',
  ],
  'Make {it} …': ['(set|change|put|switch|turn) {it} (to|into) …'],
};
