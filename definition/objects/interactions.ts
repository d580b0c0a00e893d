import { choice, key, longText, readOnly, text, time } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';
import { attachments } from './children.ts';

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
      ContactPartyUniqueName: text('Contact', readOnly),
      AccountPartyId: key('Account'),
      AccountPartyUniqueName: text('Account', readOnly),
      OpportunityId: key('Opportunity'),
      OpportunityName: text('Opportunity', readOnly),
      LeadId: key('Lead'),
      LeadName: text('Lead', readOnly),
    },
  }),
  {
    id: 'Interaction',
    icon: 'bookmark',
    display: ['Subject', 'AccountPartyUniqueName'],
    related: [
      belongsTo('contacts', 'ContactPartyId', 'PartyId', ['ContactPartyUniqueName', 'ContactName']),
      belongsTo('accounts', 'AccountPartyId', 'PartyId', ['AccountPartyUniqueName', 'OrganizationName']),
      belongsTo('opportunities', 'OpportunityId', 'OptyId', ['OpportunityName', 'Name']),
      belongsTo('leads', 'LeadId', 'LeadId', ['LeadName', 'Name']),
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
      InteractionId: key('Interaction'),
      ResolutionCd: choice('Outcome', 'CALL_OUTCOME'),
      CallNotes: longText('Notes'),
    },
    children: { Attachments: attachments },
  }),
  {
    id: 'WrapUp',
    icon: 'bookmark',
    display: ['CallNotes'],
    related: [belongsTo('interactions', 'InteractionId', 'InteractionId')],
    orders: ['-CreationDate'],
    card: { style: cardStyles.plain, places: { primaryItem: 'CallNotes', secondaryItem: 'ResolutionCd' } },
    parentInForm: interactions,
    isOnNavigator: false,
  },
);
