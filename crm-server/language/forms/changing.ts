import { phraseSlots } from '../notation.ts';
import type { Forms } from './form.ts';

export const changePhrases = phraseSlots({
  change: '(change|set|update|make|put|edit|move|push|shift|bring|increase|raise|lower|reduce)',
  move: '(move|reschedule|postpone|push|shift|bring|change) {object} [back|forward|out]',
  time: '<new: {clock}|{moment}>',
  done: '<new: <completed: done|completed|complete|finished>|<won: won>|<lost: lost>|<canceled: canceled|cancelled>|<important: urgent|important|[a] high priority>>',
  listValue: '<new: [a|the] {anyValue} [stage|priority]>',
  cancel: '<new: <canceled: cancel|call off>>',
  customerValue: '<new: {parent=customer}>',
  correction: '<new: {clock}|{moment}|{amount}>',
});

/** New values, by the slot of their fields */
const newValues = {
  dateField: '{clock}|{moment}',
  numberField: '{amount} [%|percent]',
  addressField: '{phoneNumber}|{email}',
  textField: '{message}',
};

export const changeForms: Forms = {
  'Update Sales Records': [
    '{move} (to|until|till|for) {time}',
    '[no|{yes}] [but] (make|set|put) {it} [{type}] [to] {correction}',
    '[no|{yes}] [but] {change} {it} [{type}] [back|forward|up|down|out] to {correction}',
    '([no|sorry|actually] (i mean|i meant)|no|sorry|actually) [for|with|at] {customerValue}',
    "[no|{yes}] [but] ((make|set|put) {it}|{it} 's|<pronoun=it: its>) [for|with|at] {customerValue}",
    '(no|nope|sorry|actually|wait|{yes}) [but] [sorry|actually|wait] [i mean|i meant] {correction}',
    '[no] not {former=day} [but] {correction}',
    ...Object.entries(newValues).flatMap(([field, value]) => [
      `{change} [the|{his}] {${field}} [(of|for|on) {object}] (to|as|at) <new: ${value}>`,
      `{change} {object} 's {${field}} (to|as|at) <new: ${value}>`,
    ]),
    '(mark|set|change|move|make|put) {object} [as|to|in|into] ({done}|{listValue})',
    "({object} 's|<pronoun=it: its>) [now] ({done}|(in|a) {listValue})",
    '(i|we) [have] <new: <won: won>|<lost: lost>|<completed: done|finished|completed>> {object}',
    '<new: <completed: complete|finish|tick off>> {object}',
    '{cancel} {object}',
    'close {object} as {done}',
    '[the] <type=tasks: task> {done}',
    "[no|{yes}] [but] {it} 's [now] {correction}",
    "the {numberField} 's [now] <new: {amount}>",
    '<field=Subject: call> <pronoun=it: it> {newName}',
    '<field=Subject: rename|name> {object} [to] {newName}',
    '(edit|change|update|reschedule|move|postpone) {object}',
    '(edit|change|update) (the|{his}) {field} [(of|for) {object}]',
    "(edit|change|update) {object} 's {field}",
  ],
  'Delete Sales Records': ['(delete|remove|erase) {object}'],
};
