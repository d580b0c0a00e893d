import { phraseSlots, type Slots } from '../notation.ts';

const choiceOf = (slot: string, words: Readonly<Record<string, string>>): string =>
  Object.entries(words)
    .map(([value, phrase]) => `<${slot}=${value}: ${phrase}>`)
    .join('|');

/** Words for the values that the app knows. Their names are in the app's entity map. */
export const vocabulary: Slots = phraseSlots({
  type: choiceOf('type', {
    callReports: '(call|visit) report(s)',
    accounts: 'account(s)|customer(s)|client(s)|company|companies',
    contacts: 'contact(s)|people|person',
    opportunities: 'opportunity|opportunities|deal(s)',
    leads: 'lead(s)',
    tasks: 'task(s)|to-do(s)|todo(s)|reminder(s)',
    appointments: 'appointment(s)|meeting(s)|visit(s)',
  }),
  appointment: '<type=appointments: appointment(s)|meeting(s)|visit(s)>',
  child: choiceOf('child', {
    Note: 'note(s)',
    Attachment: 'attachment(s)|file(s)|document(s)',
    Address: 'address(es)',
  }),
  field: choiceOf('field', {
    MobileNumber: '(mobile|cell|cellphone) [phone] [number]',
    PhoneNumber: '[tele]phone [number]|telephone [number]|(office|work) (phone|number)|number',
    EmailAddress: 'email [address]|e-mail [address]',
    JobTitle: 'job title|job|role|position',
    CloseDate: '(close|closing) date',
    DueDate: 'due date|deadline',
    StartDate: 'start date|start time|start|date|time',
    EndDate: 'end date|end time|end',
    Amount: 'amount|value|revenue|price|budget',
    WinProbability: 'win probability|probability|chance(s)',
    Stage: '[sales] stage',
    Status: 'status',
    Priority: 'priority',
    Owner: 'owner',
    Subject: 'subject|title',
    Name: 'name',
    Location: 'location|place',
    Contact: '[main|primary] contact',
    Account: 'account|company|employer',
    City: 'town|city',
    Type: 'type',
    Industry: 'industry',
    LastContact: 'last contact',
    Description: 'description',
  }),
  it: '<pronoun=it: it|this|that|this one|that one|them|these>',
  him: '<pronoun=him: him|her|them>',
  his: '<pronoun=his: his|her|their|its>',
  he: '<pronoun=he: he|she|they>',
});
