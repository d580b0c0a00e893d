import { amount, choice, key, longText, percent, readOnly, text, time, whole } from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, has, objectType, where } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';
import { attachments, notes } from './children.ts';

const products = collection({
  labels: ['Product', 'Products'],
  key: 'LeadProductId',
  attributes: {
    LeadProductId: key('Id', readOnly),
    InventoryItemId: key('Product'),
    ProductItemDescription: text('Product'),
    ProductGroupId: key('Product group'),
    ProductGroupName: text('Product group'),
    Quantity: whole('Quantity', { defaultValue: 1 }),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'ProductItemDescription',
    places: { primaryItem: 'ProductItemDescription', secondaryItem: 'ProductGroupName' },
  },
});

export const leads = objectType(
  resource('leads', {
    labels: ['Lead', 'Leads'],
    key: 'LeadId',
    attributes: {
      LeadId: key('Id', readOnly),
      LeadNumber: text('Number', readOnly),
      Name: text('Name', { mandatory: true }),
      StatusCode: choice('Status', 'LEAD_STATUS', { defaultValue: 'UNQUALIFIED' }),
      Rank: choice('Rank', 'LEAD_RANK', { defaultValue: 'WARM' }),
      SourceCode: choice('Source', 'LEAD_SOURCE'),
      CustomerId: key('Account'),
      CustomerPartyName: text('Account', readOnly),
      PrimaryContactId: key('Main contact'),
      PrimaryContactPartyName: text('Main contact', readOnly),
      BudgetAmount: amount('Budget'),
      CurrencyCode: choice('Currency', 'CURRENCY', { defaultValue: 'EUR' }),
      Score: percent('Score', readOnly),
      QualifiedDate: time('Qualified'),
      Description: longText('Description'),
      OwnerId: key('Owner'),
      OwnerPartyName: text('Owner', readOnly),
    },
    children: { WqjProdAssoc1: products, Note: notes, Attachment: attachments },
    methods: ['scoreLead', 'convertLeadToOpty'],
  }),
  {
    id: 'Lead',
    icon: 'person_add',
    display: ['Name', 'CustomerPartyName'],
    found: { places: { secondaryItem: 'BudgetAmount', tertiaryItem: 'CustomerPartyName' } },
    search: ['Name', 'CustomerPartyName', 'LeadNumber'],
    related: [
      belongsTo('accounts', 'CustomerId', 'PartyId', ['CustomerPartyName', 'OrganizationName']),
      belongsTo('contacts', 'PrimaryContactId', 'PartyId', ['PrimaryContactPartyName', 'ContactName']),
      has('tasks', 'LeadId', 'LeadId'),
    ],
    queries: { toFollow: [where('StatusCode', 'in', 'UNQUALIFIED,QUALIFIED')] },
    orders: ['Name', '-Score', '-BudgetAmount'],
    card: {
      style: cardStyles.gauge,
      places: {
        primaryItem: 'Name',
        secondaryItem: 'CustomerPartyName',
        tertiaryItem: 'StatusCode',
        tertiarySubItem: 'Rank',
        widgetItem: 'Score',
      },
    },
    firstFacts: ['PrimaryContactPartyName', 'BudgetAmount', 'SourceCode'],
    alsoInLists: ['BudgetAmount', 'CurrencyCode'],
    actions: ['qualifyLead', 'convertLeadToOpty', 'createTask', 'share', 'edit', 'delete'],
  },
);
