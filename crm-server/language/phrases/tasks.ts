import type { Phrases } from './phrases.ts';

/** Tasks and reminders. */
export const tasks: Phrases = {
  'Mark the task {thing} as completed': ['[the] task {thing} is {done}'],
  'Mark the task for {name} as completed': [
    '{have} (rang|called|phoned|emailed|spoke to|talked to) {name} [back], {tickItOff}',
  ],
  'Mark it as completed': ["{have} (called|rang|phoned|emailed|texted) (him|her|them), (it's|that's) done"],
  'Create a task {day} to {choreOrCall}, another task to {choreOrCall2}': [
    '[create|add|put in] (two|2) (tasks|reminders|to-dos) [{day}]: {choreOrCall} and {choreOrCall2}',
  ],
  'Create a task {moment}: {text}': ['{newTask} [called], "{text}" [{moment}]'],
  'Create a {urgency} priority task to {choreOrCall}': ['{newTask}, {urgency} [priority], [to] {choreOrCall}'],
  'Create a task to follow up on {record}': [
    '[create|add|make|set up] [a] [new] (follow up|follow-up) (task|reminder|to-do) (for|on|about) {record}',
  ],
  'Create a task {day} to {choreOrCall}': [
    '{newTask} {day}, [to] {choreOrCall}',
    '(add|put|stick|pop) ["] {choreOrCall} ["] {onMyList} {day}',
  ],
  'Create a task {day}: {remark}': ['{newTask} {day} {remark}.'],
  'Create a task about {it} {day}': [
    '(make|create|add) [me] {aTask} [out] of {it} [{day}]',
    '(add|put|stick|pop|throw) {it} {onMyList} [{day}]',
  ],
  'Create a task {day}: {thing}': ['(add|put|stick|pop|throw) {thing} {onMyList} {day}'],
  'Add {addition} to my tasks': ['(add|put|stick|pop|throw) {addition} (to|on) my [to-do] list'],
  'Create a task to {choreOrCall}': [
    '[a] [new] (task|to-do|todo|job), {choreOrCall}',
    '{newTask} for me, [to] {choreOrCall}',
    '(make|create|add) [me] {aTask} [out] of {it}, {choreOrCall}',
  ],
  'Create a task for {record}: {choreOrCall}': ['{newTask} (for|under|on|against) {record}, [to] {choreOrCall}'],
  'Create a {urgency} priority task for {whom}: {choreOrCall}': [
    'create a {urgency} priority task for {whom}, [to] {choreOrCall}',
  ],
  'Create a task for {it}: {choreOrCall}': ['{newTask} for {it}, [to] {choreOrCall}'],
  'Create a task for {whom}: {choreOrCall}': ['{newTask} for {whom}, [to] {choreOrCall}', 'for {whom}: {choreOrCall}'],
  // "For" can only be followed by a customer or record of the app.
  'Create a task for {typedRecord} {moment}': ['{newTask} for {typedRecord} [{moment}]'],
  'Create a task about {record}': ['{newTask} for {record}'],
  'Create a task about {exactDay} {event}': ['{newTask} for {exactDay} {event}'],
  'Create a task: {thing} {day}': ['[the] next step is [to] {thing} {day}'],

  'Remind me {sometime} to {text}': ['({nudge}|tell me) [{sometime}] to {text}', '{must} {text}, remind me {sometime}'],
  "Remind me {day} that it's {text}": ["(remind me|{nudge}) [{day}], it's {text}"],
  'Remind me when {text}': ['{nudge} when {text}'],
  'Remind me {sometime} that {text}': ['{nudge} [{sometime}] that {text}'],
  'Create a task {moment}: {thing}': ['[a] [new] (reminder|to-do) [for|about] {thing} {moment}.'],
  'Remind me {sometime}': ['{nudge} {sometime}'],
  'Remind me {sometime} about {text}': [
    '{nudge} [{sometime}] [about|of] {text}',
    'remind me [{sometime}] of {text}',
    '(i|we) need {name}, remind me [{sometime}]',
  ],
  'Remind me {sometime} to {choreOrCall}': [
    '(reminder|task) {sometime}, {choreOrCall}',
    '[{must}|remind me to] {choreOrCall}, remind me {sometime}',
    'first thing {sometime}, {choreOrCall}',
    '{sometime}, (i|we) (have to|need to|must|should) {choreOrCall}',
  ],
  'Remind me {exactDay} {time} to {choreOrCall}': [
    '[{must}|remind me to] {choreOrCall}, (put|stick|pop|pencil) (it|that) (in|down) (for|on) {exactDay} [{time}]',
  ],
  'Remind me {exactDay} to call {whom}': ['[first thing] on {exactDay}, (call|ring|phone) {whom}'],
  'Remind me {exactDay} to {errandVerb} {goods}': ['[first thing] on {exactDay}, {errandVerb} {goods}'],
  'Remind me {day} about {thing}': ["it's {thing} {day}, remind me [[on] that (morning|day|afternoon)]"],
  // Without a chore, the task is about the record itself.
  'Remind me {ahead} {record} to {choreOrCall}': [
    'remind me {ahead} {record} to {choreOrCall}',
    '(add|set|create|put in|make) [me] {aTask} {ahead} {record} to {choreOrCall}',
  ],
  'Create a task about {record}, {ahead}': ['remind me {ahead} {record}', 'remind me (about|of) {record} {ahead}'],

  'Remind me to {contactVerb} {customer} by {exactDay} {text}': [
    '({must}|(i|we) want to) {contactVerb} {customer} [again] (before|by) {exactDay} [{text}]',
  ],
  'Remind me {moment} to {contactVerb} {customer}': [
    '{customer} (wants|want|asked|needs|need|would like) (me|us) to {contactVerb} (him|her|them) [back|again] [{moment}], [set (it|that) up|remind me|{noteIt}]',
    '{customer} (wants|want|asked for|needs) a {contactVerb} back {moment}',
    'i [still] owe {customer} a {contactVerb} [{moment}]',
  ],
  'Remind me {moment} to call {customer}': ['{customer} (wants|want|asked for|needs) a callback {moment}'],
  'Remind me to {word} {name} {text}': [
    "[i|i've] (promised|told) {name} [that] (i'd|i'll|to) {word} (him|her|them) [{text}]",
  ],
  'Remind me to send {name} {some} {document}': ['{name} {awaits} {some} {document}.'],
  'Remind me to send {name} {some} {document}, {learned}': ['{name} {awaits} {some} {document}: {learned}.'],
  'Remind me to send {name} {some} {document} by {exactDay}': [
    '{name} {awaits} {some} {document} (by|before|on|for) {exactDay}.',
  ],
  'Remind me to send {name} {thing} by {exactDay}': [
    "[i|i've] (promised|owe) {name} {thing} (by|on|for|before) {exactDay}",
  ],
  'Remind me {sometime} that {news}': ['{news}, remind me [{sometime}]'],
  'Remind me {sometime} that {news}, if {text}': ['{news}, remind me [{sometime}] if {text}'],
  'Remind me that {news}': ['remind me {news}'],

  'Remind me to {choreOrCall}': [
    "[{must}] {choreOrCall}, (remind me|don't let me forget)",
    '[{must}] {choreOrCall}, ({addIt} as|make (it|that)) a (task|reminder|to-do)',
    '[{must}] {choreOrCall}, (put|add|stick|throw|pop) (it|that) {onMyList}',
    "[i|i've] (promised|forgot|meant) to {choreOrCall}",
    'make sure [that] (i|we) {choreOrCall}',
    "[i|we|i've|we've] [still] (have to|must|should|gotta|got to) {choreOrCall}",
    '(add|put) {onMyList}, [to] {choreOrCall}',
    'note to self, [to] {choreOrCall}',
  ],
  'Remind me to {laterCall}': ['[{must}] {laterCall}'],
  'Remind me to {datedTask}': ['{must} {datedTask}'],
  'Remind me to {chore}': ['{must} {chore}'],
  'Remind me to {errand}': ['{errand}'],
};
