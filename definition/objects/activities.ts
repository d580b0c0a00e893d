/*
 * Defines the record that tasks, appointments and call reports share, with its child collections,
 * its relations to other records and a general object type on top. The attributes and relations
 * are exported separately, so that narrower types can reuse them and only add a filter on the
 * function code, their own cards and their own actions. Names of related records are stored next
 * to the ids as read-only texts, and the relations state which field of the other record each text
 * comes from. A change to an attribute here therefore reaches every type built on these records.
 */
import {
  choice,
  code,
  date,
  email,
  flag,
  hiddenFlag,
  inRole,
  key,
  longText,
  phone,
  readOnly,
  recordSet,
  scripted,
  text,
  time,
} from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, manyToMany, objectType } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';
import { attachments, notes } from './children.ts';
import { recurrence } from './recurrence.ts';

/**
 * An objective can hold a code from the OBJECTIVE list and a free text. The card uses the text as
 * its title and shows the code in third place. New objectives start as not done.
 */
const objectives = collection({
  labels: ['Objective', 'Objectives'],
  key: 'ObjectiveId',
  attributes: {
    ObjectiveId: key('Id', readOnly),
    ObjectiveCode: choice('Objective', 'OBJECTIVE'),
    ObjectiveFreefmtText: text('Text'),
    CompletedFlag: flag('Done', { defaultValue: false }),
  },
  card: {
    style: cardStyles.plain,
    places: { primaryItem: 'ObjectiveFreefmtText', secondaryItem: 'CompletedFlag', tertiaryItem: 'ObjectiveCode' },
  },
});

/**
 * Users only choose the contact and the main contact flag. The name, account, phone numbers and
 * email are read-only copies, paired with fields of the contact in the first relation below. The
 * action carries its own condition, so it is offered only for participants who aren't the main
 * contact yet.
 */
const participants = collection({
  labels: ['Contact', 'Contacts'],
  key: 'ActivityContactId',
  attributes: {
    ActivityContactId: key('Id', readOnly),
    ContactId: inRole('primaryField', key('Contact', { mandatory: true })),
    ContactName: text('Name', readOnly),
    ContactAccountName: text('Account', readOnly),
    ContactPhoneNumber: phone('Phone', readOnly),
    ContactMobileNumber: phone('Mobile', readOnly),
    ContactEmail: email('Email', readOnly),
    DoNotContactFlag: hiddenFlag('Do not contact', readOnly),
    PrimaryContactFlag: inRole('primaryFlag', flag('Main contact')),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'ContactName',
    places: {
      primaryItem: 'ContactName',
      secondaryItem: 'ContactAccountName',
      phoneItem: 'ContactPhoneNumber',
      mobileItem: 'ContactMobileNumber',
      emailItem: 'ContactEmail',
      typeItem: 'PrimaryContactFlag',
    },
  },
  actions: { makeMainContact: '!@PrimaryContactFlag' },
});

/**
 * Unlike the flag of the main contact, the owner flag is a text, so the condition of the action
 * compares it with 'Y' instead of negating it. The answers come from COLLEAGUE_ANSWER, which has
 * no code for a missing answer; the user's own answer on the activity uses INVITATION_ANSWER,
 * which has NO_ACTION for that.
 */
const assignees = collection({
  labels: ['Colleague', 'Colleagues'],
  key: 'ActivityAssigneeId',
  attributes: {
    ActivityAssigneeId: key('Id', readOnly),
    AssigneeId: inRole('ownerField', key('Colleague', { mandatory: true })),
    AssigneeName: text('Name', readOnly),
    PrimaryEmail: email('Email', readOnly),
    /** "Y" or "N". */
    PrimaryAssigneeFlag: inRole('ownerFlag', code('Owner')),
    /** The colleague's response to the invitation. */
    ResponseCode: choice('Response', 'COLLEAGUE_ANSWER', readOnly),
    DismissFlag: flag('No report needed'),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'AssigneeName',
    places: {
      primaryItem: 'AssigneeName',
      secondaryItem: 'ResponseCode',
      emailItem: 'PrimaryEmail',
      typeItem: 'PrimaryAssigneeFlag',
    },
    shownAs: { typeItem: 'owner' },
  },
  actions: { makeOwner: "@PrimaryAssigneeFlag != 'Y'" },
});

/** Tasks, appointments and call reports are all activities. Their function code tells them apart. */
export const activityRecords = resource('activities', {
  labels: ['Activity', 'Activities'],
  key: 'ActivityId',
  attributes: {
    ActivityId: key('Id', readOnly),
    ActivityNumber: text('Number', readOnly),
    ActivityFunctionCode: code('Function'),
    Subject: text('Subject', { mandatory: true }),
    ActivityTypeCode: choice('Type', 'ACTIVITY_TYPE', { defaultValue: 'MEETING' }),
    StatusCode: choice('Status', 'ACTIVITY_STATUS', { defaultValue: 'NOT_STARTED' }),
    PriorityCode: choice('Priority', 'PRIORITY', { defaultValue: '2' }),
    DueDate: date('Due date'),
    ActivityStartDate: time('Start'),
    ActivityEndDate: time('End'),
    Location: text('Location'),
    ActivityDescription: longText('Description'),
    AccountId: key('Account'),
    AccountName: text('Account', { ...readOnly, ...scripted }),
    PrimaryContactId: key('Contact'),
    PrimaryContactName: text('Contact', { ...readOnly, ...scripted }),
    OpportunityId: key('Opportunity'),
    OpportunityName: text('Opportunity', { ...readOnly, ...scripted }),
    LeadId: key('Lead'),
    LeadName: text('Lead', { ...readOnly, ...scripted }),
    OwnerId: key('Owner'),
    OwnerName: text('Owner', readOnly),
    RecordSet: recordSet,
    /** The user's response to an invitation: first "NO_ACTION", then "ACCEPT", "REJECT" or "TENTATIVELY_ACCEPT". */
    ResponseCode: { ...choice('Response', 'INVITATION_ANSWER'), display: 'none' },
    ShowTimeAs: { ...choice('Show as', 'SHOWN_AS', { defaultValue: 'BUSY' }), display: 'none' },
    /** Report of an appointment. If the user has logged a call instead, `InteractionId` refers to that call. */
    CallReportId: key('Call report'),
    CallReportName: text('Call report', { ...readOnly, editedAs: 'none' }),
    InteractionId: key('Logged call'),
    ...recurrence,
    SubmittedBy: key('Submitted by'),
    SubmittedDate: { ...time('Submitted'), display: 'none' },
  },
  children: {
    ActivityObjectives: objectives,
    ActivityContact: participants,
    ActivityAssignee: assignees,
    Note: notes,
    Attachment: attachments,
  },
});

/**
 * Each relation names the other type, the field here that holds the id, and the key over there.
 * The pairs that follow give a field here and its source: choosing an account puts its
 * OrganizationName into AccountName. Paths such as 'ActivityContact.ContactId' combine the name of
 * a child collection with one of its attributes, so renaming either means changing it here too.
 * Appointments append a further relation to this list, which keeps the order of the two contact
 * relations intact.
 */
export const activityRelations = [
  // If there are two relations to the same type, the core uses the last one. This must be the primary contact, not the
  // participants.
  manyToMany(
    'contacts',
    'ActivityContact.ContactId',
    'PartyId',
    ['ContactName', 'ContactName'],
    ['ContactAccountName', 'AccountName'],
    ['ContactPhoneNumber', 'WorkPhoneNumber'],
    ['ContactMobileNumber', 'MobileNumber'],
    ['ContactEmail', 'EmailAddress'],
    ['DoNotContactFlag', 'DoNotContactFlag'],
  ),
  manyToMany(
    'resources',
    'ActivityAssignee.AssigneeId',
    'PartyId',
    ['AssigneeName', 'PartyName'],
    ['PrimaryEmail', 'EmailAddress'],
  ),
  belongsTo('accounts', 'AccountId', 'PartyId', ['AccountName', 'OrganizationName']),
  belongsTo('contacts', 'PrimaryContactId', 'PartyId', ['PrimaryContactName', 'ContactName']),
  belongsTo('opportunities', 'OpportunityId', 'OptyId', ['OpportunityName', 'Name']),
  belongsTo('leads', 'LeadId', 'LeadId', ['LeadName', 'Name']),
];

/**
 * Has no filter on the function code, so it covers activities of every kind. That is why lists
 * also load ActivityFunctionCode: without it, a row couldn't be told to be a task, an appointment
 * or a call report. It doesn't appear on the navigator.
 */
export const activities = objectType(activityRecords, {
  id: 'Activity',
  icon: 'calendar',
  display: ['Subject', 'AccountName'],
  related: activityRelations,
  orders: ['-ActivityStartDate', 'Subject'],
  card: { style: cardStyles.plain, places: { primaryItem: 'Subject', secondaryItem: 'AccountName' } },
  alsoInLists: ['ActivityFunctionCode'],
  isOnNavigator: false,
});
