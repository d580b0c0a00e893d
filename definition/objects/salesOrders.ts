/*
 * Describes sales orders as records that users can view but not change, along with how the app
 * shows them. The first argument gives the data: attributes, attachments and the key. The second
 * refers to those attributes by name for titles, cards, sorting and links to other records, so a
 * renamed attribute must change in both.
 */
import { amount, choice, code, date, key, readOnly, text } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, objectType } from '../authoring/objectType.ts';
import { resource } from '../authoring/resource.ts';
import { attachments } from './children.ts';

/**
 * Each link pairs a key with a copied name. For the account, `BuyingPartyId` holds its `PartyId`,
 * and `BuyingPartyName` corresponds to its `OrganizationName`.
 */
export const salesOrders = objectType(
  resource('salesOrders', {
    labels: ['Sales order', 'Sales orders'],
    key: 'OrderHeaderId',
    attributes: {
      OrderHeaderId: key('Id'),
      OrderNumber: text('Number'),
      Name: text('Name'),
      BuyingPartyId: key('Account'),
      BuyingPartyName: text('Account', readOnly),
      OpportunityId: key('Opportunity'),
      OpportunityName: text('Opportunity', readOnly),
      OrderTotal: amount('Total'),
      CurrencyCode: choice('Currency', 'CURRENCY'),
      OrderedDate: date('Ordered'),
      /** URL of the document that was proposed to the customer. */
      ProposalUrl: code('Proposal'),
    },
    children: { Attachment: attachments },
    isWritable: false,
  }),
  {
    id: 'SalesOrder',
    icon: 'file_doc',
    display: ['Name', 'BuyingPartyName'],
    related: [
      belongsTo('accounts', 'BuyingPartyId', 'PartyId', ['BuyingPartyName', 'OrganizationName']),
      belongsTo('opportunities', 'OpportunityId', 'OptyId', ['OpportunityName', 'Name']),
    ],
    orders: ['-OrderedDate', 'Name'],
    card: {
      style: cardStyles.plain,
      places: {
        primaryItem: 'Name',
        secondaryItem: 'BuyingPartyName',
        tertiaryItem: 'OrderTotal',
        tertiarySubItem: 'OrderedDate',
      },
    },
    firstFacts: ['OrderNumber', 'OpportunityName'],
    hasProposal: true,
    alsoInLists: ['CurrencyCode'],
    isOnNavigator: false,
  },
);
