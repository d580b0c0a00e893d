/*
 * Defines the lead object type, from its stored attributes to the actions that users are offered
 * for it. The attributes for the contact's phone and address are built first as plain objects,
 * then spread into the lead, and their keys also go into the exported list of contact details. The
 * module is evaluated from top to bottom, so these constants must stay above the places that read
 * them. StatusCode ties the rest together: the follow-up query filters by it, and the conditions
 * for qualifying, converting, retiring and rejecting a lead depend on it.
 */
import {
  amount,
  choice,
  code,
  email,
  hiddenFlag,
  integer,
  key,
  longText,
  percent,
  phone,
  readOnly,
  recordSet,
  scripted,
  text,
  time,
} from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, hasMany, objectType, where } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';
import { attachments, notes } from './children.ts';

/**
 * Product lines of a lead, attached to it as WqjProdAssoc1. Only the description and the quantity
 * are mandatory, so a line can exist without an InventoryItemId or a group. The selector's mapping
 * pairs attributes of this line with those of childRevenue, whose names differ in places:
 * ProductItemDescription goes with Description, and ProductGroupId with ProdGroupId. The product
 * lines of opportunities map to the same four target keys from other local names, so neither
 * mapping can be copied to the other collection unchanged.
 */
const products = collection({
  labels: ['Product', 'Products'],
  key: 'LeadProductId',
  attributes: {
    LeadProductId: key('Id', readOnly),
    InventoryItemId: key('Product'),
    ProductItemDescription: text('Product', { mandatory: true }),
    ProductGroupId: key('Product group'),
    ProductGroupName: text('Product group'),
    Quantity: integer('Quantity', { defaultValue: 1, mandatory: true }),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'ProductItemDescription',
    places: { primaryItem: 'ProductItemDescription', secondaryItem: 'ProductGroupName', tertiaryItem: 'Quantity' },
    shownAs: { tertiaryItem: 'quantity' },
  },
  selectors: {
    ProductGroupName: {
      targetEntity: 'childRevenue',
      hierarchical: true,
      selectorStyleType: 'selectorStyle2',
      fieldMapping: [
        // The first attribute decides whether a product was chosen.
        { sourceKey: 'ProductItemDescription', targetKey: 'Description' },
        { sourceKey: 'ProductGroupName', targetKey: 'ProductGroupName' },
        { sourceKey: 'ProductGroupId', targetKey: 'ProdGroupId' },
        { sourceKey: 'InventoryItemId', targetKey: 'InventoryItemId' },
      ],
    },
  },
});

/** Phone number of a person who isn't a contact yet. Forms edit its parts, and pages show the complete number. */
const contactPhone = {
  PrimaryContactPhoneNumber: code('Phone', { group: 'Phone', editedAs: 'phone' }),
  PrimaryContactPhoneCountryCode: {
    ...choice('Country', 'DIALLING_CODE', { defaultValue: '353', group: 'Phone', editedAs: 'phone' }),
    display: 'none',
  },
  PrimaryContactPhoneAreaCode: code('Area code', { group: 'Phone', editedAs: 'phone' }),
  PrimaryContactPhoneExtension: code('Extension', { group: 'Phone', editedAs: 'phone' }),
};

/**
 * Gives the address attributes one common group. With "as const", TypeScript keeps the literal
 * type 'Address' instead of widening it to string, and doesn't let code assign to the shared
 * object's property.
 */
const addressGroup = { group: 'Address' } as const;
/**
 * These keys serve twice: they become attributes of the lead, and they extend contactDetails. Two
 * fixed names, four phone parts and six address parts make 12 entries there, and a part added here
 * reaches both places without further changes. The country defaults to IE, so a country alone
 * doesn't show that somebody has entered an address.
 */
export const contactAddress = {
  PrimaryContactCountry: choice('Country', 'COUNTRY', { defaultValue: 'IE', ...addressGroup }),
  PrimaryContactAddress1: text('Address line 1', addressGroup),
  PrimaryContactAddress2: text('Address line 2', addressGroup),
  PrimaryContactCity: text('Town', addressGroup),
  PrimaryContactState: text('State or county', addressGroup),
  PrimaryContactPostalCode: text('Postal code', addressGroup),
};

/** Attributes that describe the main contact. */
export const contactDetails: readonly string[] = [
  'PrimaryContactEmailAddress',
  'PrimaryContactFormattedPhoneNumber',
  ...Object.keys(contactPhone),
  ...Object.keys(contactAddress),
];

/** For attributes that users enter when a lead ends, not in its form. */
const notInForm = { editedAs: 'none' } as const;

/**
 * A new lead starts as UNQUALIFIED, and the action conditions steer it from there. Take a
 * CONVERTED lead: with OpportunityId 7, qualifyLead is false, because neither side of its "or"
 * holds; once OpportunityId is null, the right side holds and the action is available again.
 * Qualifying has to come before another conversion, since convertLeadToOpty excludes CONVERTED.
 * Retired and rejected leads can be qualified or converted directly. The conditions read
 * StatusCode and OpportunityId, so lists need both: the card names the first and alsoInLists the
 * second.
 */
export const leads = objectType(
  resource('leads', {
    labels: ['Lead', 'Leads'],
    key: 'LeadId',
    attributes: {
      LeadId: key('Id', readOnly),
      LeadNumber: text('Number', readOnly),
      Name: text('Name', { mandatory: true }),
      StatusCode: choice('Status', 'LEAD_STATUS', { mandatory: true, defaultValue: 'UNQUALIFIED' }),
      Rank: choice('Rank', 'LEAD_RANK', { defaultValue: 'WARM', editedAs: 'selectTag' }),
      SourceCode: choice('Source', 'LEAD_SOURCE'),
      CustomerId: key('Account'),
      CustomerPartyName: text('Account', scripted),
      PrimaryContactId: key('Main contact'),
      PrimaryContactPartyName: text('Main contact', scripted),
      BudgetAmount: amount('Budget'),
      CurrencyCode: choice('Currency', 'CURRENCY', { defaultValue: 'EUR' }),
      Score: percent('Score', readOnly),
      QualifiedDate: time('Qualified on'),
      Description: longText('Description'),
      RetireReasonCode: choice('Reason for retiring', 'LEAD_RETIRE_REASON', notInForm),
      RejectReasonCode: choice('Reason for rejecting', 'LEAD_REJECT_REASON', notInForm),
      ReasonComment: longText('Comment', notInForm),
      // The opportunity into which the lead was converted.
      OpportunityId: key('Opportunity', readOnly),
      OpportunityName: text('Opportunity', { ...readOnly, ...notInForm }),
      OwnerId: key('Owner'),
      OwnerPartyName: text('Owner', readOnly),
      RecordSet: recordSet,
      PrimaryContactFormattedPhoneNumber: phone('Phone', readOnly),
      PrimaryContactEmailAddress: email('Email'),
      ...contactPhone,
      ...contactAddress,
      /** The app doesn't offer to call or write to contacts who refuse it. */
      ContactDoNotContactFlag: hiddenFlag('Do not contact', readOnly),
      GeoLocation: code('Position', readOnly),
    },
    children: { WqjProdAssoc1: products, Note: notes, Attachment: attachments },
    methods: ['scoreLead', 'convertLeadToOpty', 'rejectLead'],
  }),
  {
    id: 'Lead',
    referredBy: 'LeadNumber',
    icon: 'person_add',
    display: ['Name', 'CustomerPartyName'],
    searchResult: { places: { secondaryItem: 'BudgetAmount', tertiaryItem: 'CustomerPartyName' } },
    search: [
      'Name',
      'CustomerPartyName',
      'LeadNumber',
      'PrimaryContactCity',
      'PrimaryContactState',
      'PrimaryContactFormattedPhoneNumber',
      'PrimaryContactPartyName',
      'PrimaryContactEmailAddress',
      'Description',
    ],
    related: [
      belongsTo('accounts', 'CustomerId', 'PartyId', ['CustomerPartyName', 'OrganizationName']),
      belongsTo('contacts', 'PrimaryContactId', 'PartyId', ['PrimaryContactPartyName', 'ContactName']),
      belongsTo('opportunities', 'OpportunityId', 'OptyId', ['OpportunityName', 'Name']),
      hasMany('tasks', 'LeadId', 'LeadId'),
    ],
    queries: { toFollow: [where('StatusCode', 'in', 'UNQUALIFIED,QUALIFIED')] },
    orders: ['Name', '-Score', '-BudgetAmount', '-CreationDate'],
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
    alsoInHead: { phoneItem: 'PrimaryContactFormattedPhoneNumber', emailItem: 'PrimaryContactEmailAddress' },
    firstFacts: ['OpportunityName', 'PrimaryContactPartyName', 'BudgetAmount', 'SourceCode', 'OwnerPartyName'],
    // Lists contain the reason codes so that phones also load the possible reasons, which users need offline.
    alsoInLists: [
      'BudgetAmount',
      'CurrencyCode',
      'OpportunityId',
      'RetireReasonCode',
      'RejectReasonCode',
      'ContactDoNotContactFlag',
      // Users are asked before they convert a lead offline that a colleague has taken over or commented on.
      'OwnerId',
      'ReasonComment',
    ],
    actions: [
      'qualifyLead',
      'convertLeadToOpty',
      'logCall',
      'logEmail',
      'createTask',
      'retireLead',
      'rejectLead',
      'share',
      'edit',
      'delete',
    ],
    actionConditions: {
      // Reopens a lead whose opportunity was deleted.
      qualifyLead: "@StatusCode != 'QUALIFIED' && (@StatusCode != 'CONVERTED' || @OpportunityId == null)",
      convertLeadToOpty: "@StatusCode != 'CONVERTED'",
      retireLead: "@StatusCode != 'RETIRED' && @StatusCode != 'CONVERTED'",
      rejectLead: "@StatusCode != 'REJECTED' && @StatusCode != 'CONVERTED'",
    },
  },
);
