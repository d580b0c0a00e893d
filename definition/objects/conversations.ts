/*
 * Defines logged emails and the conversations that group them. A message carries its content, its
 * recipients and attachments as children, and optional links to an account, an opportunity and a
 * lead. For each link it keeps the id, the name and the number, and the relations fill the last
 * two from the chosen record. Messages lead to their conversation by ConversationId, and the query
 * on that field finds the messages of one conversation; its value is left open here and has to be
 * given when the query runs. To, CC and BCC in the form aren't attributes of the message.
 */
import { choice, code, email, file, key, readOnly, scripted, text, time } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, objectType, where } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';
import { attachments } from './children.ts';

/** The type of a recipient is "CRV_WQP_TO", "CRV_WQP_CC" or "CRV_WQP_BCC". */
const recipients = collection({
  labels: ['Recipient', 'Recipients'],
  key: 'RecipientId',
  attributes: {
    RecipientId: key('Id', readOnly),
    RecipientTypeCd: code('Kind'),
    FreeFormAddress: email('Address'),
    /** Person with this address, if known. */
    PartyId: key('Person'),
    PartyNumber: code('Number of the person'),
    PartyName: code('Name of the person'),
    /** "CRV_WQP_RESOURCE" for a colleague. */
    RecipientPartyTypeCd: code('Kind of person'),
  },
  card: { style: cardStyles.plain, places: { primaryItem: 'FreeFormAddress' } },
});

/** Emails with customers that salespeople have logged. */
export const conversationMessages = objectType(
  resource('conversationMessages', {
    labels: ['Email', 'Emails'],
    key: 'MessageId',
    alternateKey: 'MessageNumber',
    attributes: {
      MessageId: key('Id', readOnly),
      MessageNumber: { ...text('Number', readOnly), display: 'none' },
      MessageTypeCd: choice('Type', 'MESSAGE_TYPE', { mandatory: true, defaultValue: 'CRV_WQP_OUTBOUND', ...scripted }),
      MessageTitle: text('Subject', { mandatory: true }),
      /** Markup in Base64. */
      MessageContent: file('Message'),
      SentDate: time('Sent'),
      SenderPartyName: text('From', { isShownByScript: true }),
      /** The server assigns each message to a conversation. */
      ConversationId: key('Conversation', readOnly),
      ConversationNumber: code('Number of the conversation', readOnly),
      AccountPartyId: key('Account'),
      AccountPartyUniqueName: text('Account', { ...readOnly, ...scripted }),
      AccountNumber: code('Number of the account'),
      OpportunityId: key('Opportunity'),
      OpportunityName: text('Opportunity', { ...readOnly, ...scripted }),
      OpportunityNumber: code('Number of the opportunity'),
      LeadId: key('Lead'),
      LeadName: text('Lead', { ...readOnly, ...scripted }),
      LeadNumber: code('Number of the lead'),
    },
    children: { recipients, Attachments: attachments },
  }),
  {
    id: 'ConversationMessage',
    icon: 'email',
    display: ['MessageTitle', 'AccountPartyUniqueName'],
    related: [
      belongsTo(
        'accounts',
        'AccountPartyId',
        'PartyId',
        ['AccountPartyUniqueName', 'OrganizationName'],
        ['AccountNumber', 'PartyNumber'],
      ),
      belongsTo(
        'opportunities',
        'OpportunityId',
        'OptyId',
        ['OpportunityName', 'Name'],
        ['OpportunityNumber', 'OptyNumber'],
      ),
      belongsTo('leads', 'LeadId', 'LeadId', ['LeadName', 'Name'], ['LeadNumber', 'LeadNumber']),
    ],
    queries: { idBasedSearch: [where('ConversationId', 'equals')] },
    orders: ['-SentDate', 'MessageTitle'],
    card: {
      style: cardStyles.plain,
      places: { primaryItem: 'MessageTitle', secondaryItem: 'AccountPartyUniqueName', tertiaryItem: 'SentDate' },
    },
    /** The form has three fields for recipients, which are saved as items of the child collection. */
    form: [
      'MessageTypeCd',
      'SenderPartyName',
      'To',
      'CC',
      'BCC',
      'MessageTitle',
      'MessageContent',
      'SentDate',
      'AccountPartyUniqueName',
      'OpportunityName',
      'LeadName',
    ],
    isOnNavigator: false,
  },
);

/**
 * Records to which a conversation refers. Their type is "CRV_WQH_OPTY", "CRV_QZ_ORGANIZATION_PROFILES" or
 * "CRV_WQJ_LM_LEADS".
 */
const references = collection({
  labels: ['Reference', 'References'],
  key: 'ConversationReferenceId',
  attributes: {
    ConversationReferenceId: key('Id', readOnly),
    ObjectTypeCd: text('Kind'),
    ObjectId: key('Record'),
    ObjectNumber: text('Number'),
  },
  card: { style: cardStyles.plain, places: { primaryItem: 'ObjectNumber', secondaryItem: 'ObjectTypeCd' } },
});

/**
 * A conversation holds little itself: a subject, which can be edited, and an id and a number,
 * which can't. Its messages aren't children but separate records that carry its ConversationId, so
 * they have to be queried on their own. The references are children and link the conversation to
 * business records by kind, id and number, since one collection has to cover several types of
 * record. The name of this child collection differs from the constant that defines it, and it's
 * the name that identifies the collection within the resource. Neither this type nor the messages
 * appear on the navigator.
 */
export const conversations = objectType(
  resource('conversations', {
    labels: ['Conversation', 'Conversations'],
    key: 'ConversationId',
    alternateKey: 'ConversationNumber',
    attributes: {
      ConversationId: key('Id', readOnly),
      ConversationNumber: text('Number', readOnly),
      Subject: text('Subject'),
    },
    children: { conversationReferences: references },
  }),
  {
    id: 'Conversation',
    icon: 'email',
    display: ['Subject', 'ConversationNumber'],
    orders: ['-LastUpdateDate', 'Subject'],
    card: { style: cardStyles.plain, places: { primaryItem: 'Subject', secondaryItem: 'ConversationNumber' } },
    isOnNavigator: false,
  },
);
