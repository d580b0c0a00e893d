import { phraseSlots } from '../notation.ts';
import type { Forms } from './form.ts';

export const createPhrases = phraseSlots({
  /** "Create a new …" */
  create:
    '(create|add|make|set up|set|schedule|book|arrange|plan|new|log|start|write|i need|put [in]) [a|an|another|the|my] [new|quick]',
  /** Customer and moment of a new record, in any order */
  detail: '(with|for|at|to|in) ({parent=customer}|{him}|{one})|(in|on|to) my (calendar|diary|agenda)|{moment}',
  details: '{detail} [{details}]',
  /** The user's own text. Another moment than the last words must be clear: "call Gerard tomorrow about the quote" */
  subject: '{text} {moment}|{text} {clearMoment} {restOfText}|{text}',
  clearMoment: '(on|by|next) {day} [{atTime}]|{day=relativeDay} [{atTime}]|(at|around) {clock}',
  gathering: '<text: [phone|video|quick] call|lunch|coffee|breakfast|dinner|demo|site visit>',
  onDayAtTime: '{onDay} [{daytime}] {atTime}|{atTime} {onDay}',

  dealDetail:
    '(for|with|at|from) {parent=customer}|[worth|of|for|at] {amount}|[closing|that closes|which closes|due] [on|in|by] {days}|' +
    '(called|named|:) {newName}',
  dealDetails: '{dealDetail} [{dealDetails}]',
  contactDetail:
    '(called|named|:) {newName}|(at|for|from|with|to) {parent=company}|[with] [the|his|her] [phone|mobile|number|email] ({phoneNumber}|{email})|in {town}',
  contactDetails: '{contactDetail} [{contactDetails}]',
});

export const createForms: Forms = {
  'Create Sales Records': [
    // Tasks
    '{create} <type=tasks: task|to-do|todo|reminder> [{details}] [(to|:|about|called|saying|that) {subject}]',
    '{create} <type=tasks: task|to-do|todo|reminder> {errand}',
    '<type=tasks: remind me> [{details}] (to|about|that|of) {subject}',
    '<type=tasks: remember|do not forget|do not let me forget> to {subject}',
    '(add|put) {text} (on|to) (my|the) <type=tasks: to-do list|todo list|task list|tasks|list>',
    '<type=tasks: <text: (call|phone|ring|email|text) {parent=customer} [back]>> {moment} [{restOfText}]',

    // Appointments and reports about them
    'log [a|an|the|my|another] <type=callReports: (call|visit|meeting) [report]> [{details}] [(:|about|saying) {message}]',
    '{create} <type=callReports: (call|visit) report> [{details}] [(:|about|saying) {message}]',
    '{create} {appointment} [{details}] [(to|:|about|called|regarding) {subject}]',
    '{create} <type=appointments: {gathering}> [{details}] [{restOfText}]',
    '[a] ({appointment}|<type=appointments: {gathering}>) with {parent=customer} {onDayAtTime} [{restOfText}]',
    '<type=appointments: meet|visit|see> {parent=customer} {moment} [{restOfText}]',

    // Notes
    '[add|create|make|write|leave|take|put] [a|an|another|the|my] [new|quick] <child=Note: note> [(for|to|on|about|with|in) {object}] [(:|saying|that|that says) {message}]',

    // Sales and customers
    '{create} [{amount}] <type=opportunities: deal|opportunity> [{dealDetails}]',
    '{create} <type=leads: lead> [{dealDetails}]',
    '{create} <type=accounts: account|customer|client|company> [{properName}] [{contactDetails}]',
    '{create} <type=contacts: contact|person> [{properName}] [{contactDetails}]',
    'add {newName} as a [new] (<type=contacts: contact>|<type=accounts: account|customer>|<type=leads: lead>) [{contactDetails}]',

    // Follow-ups
    '<followup=Followup: follow up> [(on|to) [my|the|our] [<next=last: last|latest>] {appointment} [with {parent=customer}]]',
    '<followup=Followup: follow up> (with|on) {parent=customer}',
    '{create} <followup=Followup: follow up> [{type}] [(to|for|on|with) {object}]',
  ],
  'Attach File': ['(attach|upload|add) [a|the|this] <child=Attachment: file|document|photo|picture> [to {object}]'],
  'Scan Card': ['scan [a|the|this] [business] card'],
};
