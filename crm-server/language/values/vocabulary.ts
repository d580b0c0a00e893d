import { phraseSlots, type Slots, valueSlot } from '../notation.ts';
import type { Name } from './names.ts';

const choiceOf = (slot: string, words: Readonly<Record<string, string>>): string =>
  Object.entries(words)
    .map(([value, phrase]) => `<${slot}=${value}: ${phrase}>`)
    .join('|');

/** The user's words for the types of records. */
export const types = {
  callReports: '[call|visit] report(s)|calls',
  accounts: 'account(s)|customer(s)|client(s)|company|companies',
  contacts: 'contact(s)|people|person',
  opportunities: 'opportunity|opportunities|deal(s)',
  leads: 'lead(s)',
  tasks: '(to-do|todo|task) list|task(s)|to-do(s)|todo(s)|reminder(s)',
  appointments: 'appointment(s)|meeting(s)|visit(s)',
};

/** The user's words for fields, by the slot for fields with the same kind of values. */
const fields = {
  dateField: {
    CloseDate: '(close|closing) date',
    DueDate: 'due date|deadline',
    StartDate: 'start date|start time|start|date|time',
    EndDate: 'end date|end time|end',
  },
  numberField: {
    Amount: 'amount|value|revenue|price|budget',
    WinProbability: '[win|winning] (probability|chance(s)|prob)',
    CreditLimit: 'credit limit',
    Employees: '[number of] employees',
  },
  addressField: {
    MobileNumber: '(mobile|cell|cellphone) [phone] [number]',
    PhoneNumber:
      '[tele]phone [number]|telephone [number]|(office|work|main) [phone|number]|number|landline|direct (line|number)',
    EmailAddress: '[work|office|business] email [address]|e-mail [address]|mail address',
  },
  textField: {
    JobTitle: 'job title|job|role|position|function',
    Stage: '[sales] stage',
    Status: 'status',
    Priority: 'priority',
    Rank: 'rank|rating',
    Owner: '[account] owner|account manager',
    Subject: 'subject',
    Title: 'title',
    Name: 'name',
    FirstName: 'first name',
    LastName: 'last name|surname|family name',
    Location: 'location|place',
    Contact: '[main|primary] contact [person]',
    Account: 'account|company|employer',
    City: 'town|city',
    Type: 'type',
    Industry: 'industry',
    Tier: 'tier',
    LastContact: 'last contact',
    Website: 'website|web site|homepage',
    NextStep: 'next step(s)',
    Source: 'source',
    Description: 'description|comment(s)',
  },
};

export type TypedRecord = Partial<Pick<Name, 'resources'>>;

/** Words for the values that the app knows. Their names are in the app's entity map. */
export const vocabulary: Slots = {
  ...phraseSlots({
    type: choiceOf('type', types),
    appointment: '<type=appointments: appointment(s)|meeting(s)|visit(s)>',
    child: choiceOf('child', {
      Note: 'note(s)',
      Attachment: 'attachment(s)|file(s)|document(s)',
      Address: '[postal|street|office|work|business] address(es)|eircode|postcode|post code',
    }),
    field: choiceOf('field', Object.assign({}, ...Object.values(fields))),
    amountWord: fields.numberField.Amount,
    ...Object.fromEntries(Object.entries(fields).map(([slot, words]) => [slot, choiceOf('field', words)])),
  }),
  /** The record that the conversation is about, next to the type of a new one: "remind me to call about this lead" */
  ...valueSlot<TypedRecord, { type: string }>('thisRecord', [
    // The customer of any record.
    ['(this|that) (customer|client)|(his|her|their) (account|company|customer|client)', () => ({})],
    ['(this|that) {oneOfType}', ({ type = '' }) => ({ resources: [type] })],
  ]),
  /** The same in "a task for the deal". In the user's own text, "the deal" can mean any. */
  ...valueSlot<TypedRecord, { type: string }>('theRecord', [
    ['the {oneOfType}', ({ type = '' }) => ({ resources: [type] })],
  ]),
  /** A type in the singular, as in "the task Return Gerard's call" */
  oneOfType: (sentence, at) =>
    sentence.read('type', at).filter(({ end }) => !/s$|^(?:list|people)$/.test(sentence.words[end - 1]?.text ?? '')),
};
