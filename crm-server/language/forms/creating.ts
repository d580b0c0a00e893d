import { phraseSlots } from '../notation.ts';
import type { Forms } from './form.ts';

export const createPhrases = phraseSlots({
  /** "Create a new …" */
  create:
    '((create|add|make|set up|set|schedule|book|arrange|organize|organise|plan|new|open a new|start|write|i need|put [in]) [me] [a|an|another|the|my]|a|an|another) [new|quick]',
  /** The customer and moment of a new record, in any order */
  customerDetail:
    '{parent=customer}|<pronoun=there: there>|(with|for|at|to|in) ({whoever}|{it}|{one}|the {parent=record} [{oneOfType}])|(in|on|to) my (calendar|diary|agenda)',
  customers: '{customerDetail} [{customers}]',
  details:
    '{customers} [{moment} [{customers}]]|{moment} [{customers}]|{onDay} {customers} {atTime}|{atTime} {customers} {onDay}',
  intro: '(to|:|about|called|saying|that|regarding)',
  /** The user's own text and the moment of the record, as in "call Gerard tomorrow about the quote" */
  subject: '{text} {moment}|{text} {moment} {reason}|{text} {day=relativeDay} [{atTime}] {place}|{text}',
  task: '<type=tasks: task|to-do|todo|reminder>',
  gathering:
    '<type=appointments: <text: [phone|video|quick] call|lunch|coffee|breakfast|dinner|demo|site visit>>|{appointment}',
  dayAndTime: '{onDay} [{daytime}] {atTime}|{atTime} {onDay}',

  dealDetail:
    '(for|with|at|from) {whoever}|[worth|of|for|at] {amount}|[closing|that closes|which closes|due] [on|in|by] {days}|' +
    '(called|named|:) {newName}',
  dealDetails: '{dealDetail} [{dealDetails}]',
  contactDetail:
    '(called|named|:) {newName}|(at|for|from|with|to) ({parent=company}|{him}|{it})|<pronoun=there: there>|[with] [the|his|her] [phone|mobile|number|email] ({phoneNumber}|{email})|in {town=properName}',
  contactDetails: '{contactDetail} [{contactDetails}]',
});

export const createForms: Forms = {
  'Create Sales Records': [
    // Tasks
    '{create} {task} [{details}]',
    '{create} {task} [{customers}] {intro} {subject}',
    '{create} {task} {details} {intro} {text}',
    '{create} {task} ({errand} {moment}|{errand})',
    '<type=tasks: remind me> {intro} {subject}',
    '<type=tasks: remind me> {details} {intro} {text}',
    '<type=tasks: remind me> [{details}]',
    '{task} [{details}] : {text}',
    '<type=tasks: remember|do not forget|do not let me forget> to {subject}',
    '(add|put) {errand} (on|to) (my|the) <type=tasks: to-do list|todo list|task list|tasks>',
    '<type=tasks: <text: (call|phone|ring|email|text) {whoever} [back]>> {moment} [{reason}]',
    '<type=tasks: <text: (call|phone|ring) {whoever} [back]>> {reason} {moment}',

    // Appointments and reports about them
    "(log|record) ([a|an|the|my|another]|{days} 's) <type=callReports: ([phone] call|visit|meeting) [report]> [{details}] [(:|about|saying) {message}|{statement}]",
    '{create} <type=callReports: (call|visit) report> [{details}] [(:|about|saying) {message}|{statement}]',
    '<type=callReports: log> {it} [as (a|an) (call|visit|meeting)]',
    '{create} {gathering} [{details}]',
    '{create} {gathering} [{customers}] {intro} {subject}',
    '{create} {gathering} {details} {intro} {text}',
    '[a] {gathering} (with|at) {whoever} {dayAndTime} [{reason}]',
    '<type=appointments: meet|visit> {whoever}',
    '<type=appointments: meet|visit|see|i am (meeting|visiting|seeing)> {whoever} {moment} [{reason}]',

    // Notes
    '[add|create|make|write|leave|take|put] [a|an|another|the|my] [new|quick] <child=Note: note> [(for|to|on|about|with|in) {object}] [(:|saying|that|that says) {message}]',
    '(add|write) to the <child=Note: notes> (of|for|on) {object} : {message}',
    '<child=Note: (write|note|jot) down> (that|:) {message}',

    // Sales and customers
    '{create} [{amount}] <type=opportunities: deal|opportunity> [{parent=customer}|{properName}] [{dealDetails}]',
    '{create} <type=leads: lead> [{parent=customer}|{properName}] [{dealDetails}]',
    '{create} <type=accounts: account|customer|client|company> [{properName}] [{contactDetails}]',
    '{create} <type=contacts: contact|person> [{properName}] [{contactDetails}]',
    'add {newName} [{contactDetails}] as a [new] (<type=contacts: contact>|<type=accounts: account|customer>|<type=leads: lead>) [{contactDetails}]',

    // Follow-ups
    '<followup=Followup: follow up> [(on|to) [my|the|our] [<next=last: last|latest>] {appointment} [with {parent=customer}]]',
    '<followup=Followup: follow up> (with|on) {whoever}',
    '<followup=Followup: follow up> (on|to) ({it}|{one}|{namedAppointment})',
    '{create} <followup=Followup: follow up> [{type}] [(to|for|on|with) {object}]',
  ],
  'Attach File': ['(attach|upload|add) [a|the|this] <child=Attachment: file|document|photo|picture> [to {object}]'],
  'Scan Card': ['scan [a|the|this] [business] card'],
};
