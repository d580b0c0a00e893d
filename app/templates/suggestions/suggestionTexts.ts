/*
 * Builds the title and the reason shown on a suggestion card. For a title, the object type selects
 * the names to mention, then the suggested action and the number of names select the message, and
 * the translation puts them together. A reason is made from the explanation alone. Both are built
 * inside `textOrNothing`, so an exception costs the text but not the card.
 */
import { log } from 'vkcore';
import { say } from '../../i18n/cards.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { isValues, itemsOf, type Values } from '../record.ts';

type TextKey = KeyOf<typeof say>;

/** Object type that a suggestion is about. If `resource` is "activities", the alias contains the actual type. */
interface Target {
  readonly resource?: string;
  readonly alias?: string;
}

/** Reason for a suggestion. */
export interface Explanation extends Target {
  readonly subject?: string;
  readonly textTrigger?: string;
}

/** Record that the server suggests creating or updating, with its values. */
export interface Suggestion extends Target {
  readonly userAction?: { readonly type?: string; readonly subtype?: string };
  readonly userActionData?: Values;
  readonly userActionAdditionalData?: { readonly followUp?: unknown; readonly explainability?: Explanation };
}

/**
 * For resource "activities" with alias "tasks" the result is "tasks"; for resource "contacts" the
 * alias is ignored.
 */
export const objectTypeOf = ({ resource, alias }: Target): string | undefined =>
  resource === 'activities' ? alias : resource;

/**
 * Drops null, undefined, empty texts and 0 before converting, so that they neither appear in a
 * title nor count as participants.
 */
const namesIn = (values: readonly unknown[]) => values.filter(Boolean).map(String);

/** Returns the names of all participants except the user. */
function participantsOf(data: Values): readonly string[] {
  // The contacts are read only if their count is set and not zero.
  const contacts = isValues(data.ActivityContact) && data.ActivityContact.count ? itemsOf(data, 'ActivityContact') : [];
  const ownPartyId = getUserInfo(Constants.USER_SETTINGS_KEY_PARTYID);
  // The id is converted to a string because it may be a number: 7 has to match the setting "7", or
  // users would see their own name in the title.
  const others = itemsOf(data, 'ActivityAssignee').filter(({ AssigneeId }) => String(AssigneeId) !== ownPartyId);
  return namesIn([
    ...contacts.map(({ ContactName }) => ContactName),
    ...others.map(({ AssigneeName }) => AssigneeName),
  ]);
}

/** Whether the server suggests linking a contact to the record. */
const isContactLink = ({ userAction }: Suggestion) =>
  userAction?.type === 'update' && userAction.subtype === 'contact_association';

interface Mention {
  readonly noun?: TextKey;
  readonly names: readonly string[];
}

/** Returns the names that the suggestion mentions, depending on its object type. */
function mentionsOf(suggestion: Suggestion, data: Values): Mention {
  const { AccountName, Subject, FirstName, LastName, ContactName, Name } = data;
  // For opportunities and leads a name is mentioned only when a contact is to be linked: first the
  // linked party, then the record itself. Without a noun and names, `messageOf` finds no message
  // for them either, unless there is a follow-up.
  const linked = (childName: string): Mention =>
    isContactLink(suggestion)
      ? { noun: 'labels.contact', names: namesIn([itemsOf(data, childName)[0]?.PartyName, Name]) }
      : { names: [] };
  switch (objectTypeOf(suggestion)) {
    case 'appointments':
      return { noun: 'labels.appointment', names: AccountName ? namesIn([AccountName]) : participantsOf(data) };
    case 'tasks': {
      // The subject wins over the account, and the participants are used only if both are empty.
      const subject = Subject || AccountName;
      return { noun: 'labels.task', names: subject ? namesIn([subject]) : participantsOf(data) };
    }
    case 'contacts': {
      // Filtering before joining avoids stray spaces: with just the last name "Bo" the result is
      // "Bo". If both names are missing, the empty text is dropped below.
      const person = isContactLink(suggestion) ? ContactName : namesIn([FirstName, LastName]).join(' ');
      return { noun: 'labels.contact', names: namesIn([person, AccountName]) };
    }
    case 'opportunities':
      return linked('OpportunityContact');
    case 'leads':
      return linked('WqjLeadTcMembers1');
    default:
      return { names: [] };
  }
}

/**
 * Activities that have a message for their creation. The values are parts of the message keys
 * built in `messageOf`.
 */
const createdActivities: Readonly<Record<string, 'APPT' | 'TASK' | undefined>> = {
  appointments: 'APPT',
  tasks: 'TASK',
};

function messageOf(suggestion: Suggestion, names: readonly string[]): TextKey | undefined {
  const objectType = objectTypeOf(suggestion) ?? '';
  const kind =
    createdActivities[objectType] ??
    (objectType === 'contacts' && suggestion.userAction?.type === 'create' && 'CONTACT');
  // The array has entries for 0 and 1, so two or more names give undefined and thus MANY.
  const number = (['ZERO', 'ONE'] as const)[names.length] ?? 'MANY';
  // Checked first, so a follow-up takes precedence over the creation message. A task with a
  // follow-up and one name gives SCHEDULE_APPT_ONE_PARTICIPANTS. An empty object counts as a
  // follow-up too.
  if (suggestion.userActionAdditionalData?.followUp) return `recommendations.SCHEDULE_APPT_${number}_PARTICIPANTS`;
  if (kind) return `recommendations.CREATE_${kind}_${number}_PARTICIPANTS`;
  return isContactLink(suggestion) ? 'recommendations.UPDATE_CONTACT_ASSOCIATION' : undefined;
}

/** Returns an empty text if `make` throws, so that the card is still shown. */
function textOrNothing(make: () => string): string {
  try {
    return make();
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to build the text of a suggestion: ', error);
    return '';
  }
}

/** Returns the suggestion in one line, such as "Schedule an appointment with Ada and Bo". */
export const getSuggestionCardTitle = (suggestion: Suggestion): string =>
  textOrNothing(() => {
    const { userActionData: data, userActionAdditionalData: more } = suggestion;
    if (!data) return '';
    const { noun, names } = mentionsOf(suggestion, data);
    const message = messageOf(suggestion, names);
    if (!message) return '';
    // Splits off the last name so that the message can put "and" before it: Ada, Bo and Cy become
    // "Ada, Bo" and "Cy". With one name or none, the last part is empty.
    const [others, last] = names.length > 1 ? [names.slice(0, -1), names.at(-1)] : [names, ''];
    // The follow-up messages take no noun, so their first argument is the list of names. For the
    // others, an empty text keeps the names in their place if there is no noun.
    const first = more?.followUp ? [] : [noun ? say(noun) : ''];
    return say(message, ...first, others.join(', '), last).trim();
  });

const nouns: Readonly<Record<string, TextKey | undefined>> = {
  appointments: 'labels.appointment',
  callReports: 'labels.callReport',
  tasks: 'labels.task',
};

export const explain = (explanation: Explanation | undefined): string =>
  textOrNothing(() => {
    const { subject, textTrigger } = explanation ?? {};
    // Types without an entry in `nouns`, such as accounts, have no noun, so their reason consists
    // of the subject and the trigger.
    const noun = nouns[objectTypeOf(explanation ?? {}) ?? ''];
    const parts = [noun && say(noun), subject, textTrigger].filter(Boolean);
    // The sentence needs all three parts.
    return parts.length === 3 ? say('recommendations.RECOMMENDED_REASON', ...parts) : parts.join(': ');
  });

/** Returns the reason for the suggestion. */
export const getSuggestionReason = ({ userActionAdditionalData }: Suggestion): string =>
  explain(userActionAdditionalData?.explainability);
