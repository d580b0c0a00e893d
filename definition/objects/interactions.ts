/*
 * Declares two linked object types: contacts with customers, and the notes that record their
 * outcome. Each type joins a resource, which lists the stored attributes, with settings for how
 * the app displays, sorts and links its records. A note must name its interaction through
 * InteractionId, and the same attribute leads from an interaction to its notes. The interaction
 * type has to be declared first, because the type for notes passes that constant itself as
 * parentInForm, and reading it earlier would throw when the module loads. Both types are kept off
 * the navigator.
 */
import { choice, key, longText, readOnly, scripted, text, time } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, hasMany, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';
import { attachments } from './children.ts';

/**
 * Shared by both types below, so each of them must declare AccountPartyId and
 * AccountPartyUniqueName. The link matches AccountPartyId with the account's PartyId. The pair at
 * the end ties the local name to the account's OrganizationName, so renaming one of the local
 * attributes means changing this line too.
 */
const ofAccount = belongsTo('accounts', 'AccountPartyId', 'PartyId', ['AccountPartyUniqueName', 'OrganizationName']);
/**
 * Matches ContactPartyId with the contact's PartyId and pairs the two names. The types differ in
 * how they treat the id: it is editable on an interaction but read-only on its notes.
 */
const ofContact = belongsTo('contacts', 'ContactPartyId', 'PartyId', ['ContactPartyUniqueName', 'ContactName']);

/** Past calls and other contacts with customers. */
export const interactions = objectType(
  resource('interactions', {
    labels: ['Call', 'Calls'],
    key: 'InteractionId',
    attributes: {
      InteractionId: key('Id', readOnly),
      Subject: text('Subject', { mandatory: true }),
      StartTime: time('When'),
      DirectionCd: choice('Direction', 'DIRECTION', { defaultValue: 'CRV_WQP_OUTBOUND' }),
      ChannelTypeCd: choice('Channel', 'CHANNEL', { defaultValue: 'CRV_WQP_PHONE' }),
      ContactPartyId: key('Contact'),
      ContactPartyUniqueName: text('Contact', { ...readOnly, ...scripted }),
      AccountPartyId: key('Account'),
      AccountPartyUniqueName: text('Account', { ...readOnly, ...scripted }),
      OpportunityId: key('Opportunity'),
      OpportunityName: text('Opportunity', { ...readOnly, ...scripted }),
      LeadId: key('Lead'),
      LeadName: text('Lead', { ...readOnly, ...scripted }),
    },
  }),
  {
    id: 'Interaction',
    icon: 'phone',
    display: ['Subject', 'AccountPartyUniqueName'],
    related: [
      ofContact,
      ofAccount,
      belongsTo('opportunities', 'OpportunityId', 'OptyId', ['OpportunityName', 'Name']),
      belongsTo('leads', 'LeadId', 'LeadId', ['LeadName', 'Name']),
      hasMany('wrapUps', 'InteractionId', 'InteractionId'),
    ],
    orders: ['-StartTime', 'Subject'],
    card: {
      style: cardStyles.plain,
      places: { primaryItem: 'Subject', secondaryItem: 'AccountPartyUniqueName', tertiaryItem: 'StartTime' },
    },
    isOnNavigator: false,
  },
);

/** Results of interactions. */
export const wrapUps = objectType(
  resource('wrapUps', {
    labels: ['Call notes', 'Call notes'],
    key: 'WrapUpId',
    attributes: {
      WrapUpId: key('Id', readOnly),
      InteractionId: key('Interaction', { mandatory: true }),
      ResolutionCd: choice('Outcome', 'CALL_OUTCOME'),
      CallNotes: longText('Notes'),
      // Copied from the interaction, so that users can see whose notes they have found.
      ContactPartyId: key('Contact', readOnly),
      ContactPartyUniqueName: text('Contact', { ...readOnly, ...scripted }),
      AccountPartyId: key('Account', readOnly),
      AccountPartyUniqueName: text('Account', { ...readOnly, ...scripted }),
    },
    children: { Attachments: attachments },
  }),
  {
    id: 'WrapUp',
    icon: 'notes',
    display: ['CallNotes'],
    searchResult: { places: { secondaryItem: 'AccountPartyUniqueName', tertiaryItem: 'ContactPartyUniqueName' } },
    related: [belongsTo('interactions', 'InteractionId', 'InteractionId'), ofContact, ofAccount],
    orders: ['-CreationDate'],
    card: {
      style: cardStyles.plain,
      places: {
        primaryItem: 'ResolutionCd',
        secondaryItem: 'CallNotes',
        tertiaryItem: 'ContactPartyUniqueName',
        quaternaryItem: 'CreationDate',
      },
    },
    parentInForm: interactions,
    isOnNavigator: false,
  },
);
