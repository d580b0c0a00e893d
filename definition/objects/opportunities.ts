/*
 * Defines the opportunity object type together with three child collections of its own: product
 * lines, the people involved and the leads it came from. People and leads are child records that
 * point to contacts and leads stored elsewhere, and the manyToMany links of the main type state
 * which attributes correspond. Money appears on two levels: a revenue for the whole deal, and
 * amounts of product lines, whose total replaces that revenue in forms when there are products.
 * The object type reads the collections while the module loads, so they must be declared above it.
 */
import {
  amount,
  choice,
  code,
  date,
  decimal,
  email,
  flag,
  hiddenFlag,
  hiddenNumber,
  inRole,
  integer,
  key,
  longText,
  percent,
  phone,
  readOnly,
  recordSet,
  scripted,
  text,
} from '../authoring/attributes.ts';
import { cardStyles } from '../authoring/card.ts';
import { belongsTo, hasMany, manyToMany, objectType, where } from '../authoring/objectType.ts';
import { collection, resource } from '../authoring/resource.ts';
import { attachments, notes } from './children.ts';

/**
 * A line needs a description and a quantity, while the product, group and price may be empty.
 * Quantity starts at 1, so a price of 40 gives a revenue of 40, and raising the quantity to 3
 * gives 120. The price isn't among the mapped attributes of the selector but among the proposed
 * ones, where UnitPrice goes with the ListPrice of the chosen product. In RevnAmount, editedAs
 * follows the spread of readOnly, because in an object literal the later property wins if both set
 * the same name.
 */
const revenueLines = collection({
  labels: ['Product', 'Products'],
  key: 'RevnId',
  attributes: {
    RevnId: key('Id', readOnly),
    InventoryItemId: key('Product'),
    ProdGroupId: key('Product group'),
    ProdGroupName: text('Product group', scripted),
    /** Products of converted leads may have only this name. */
    Description: text('Product', { mandatory: true }),
    Quantity: integer('Quantity', { defaultValue: 1, mandatory: true, ...scripted }),
    UnitPrice: amount('Price', scripted),
    /**
     * Quantity times price. Only the server writes it, because one user may change the quantity while another changes
     * the price. A script calculates it while the user edits the form.
     */
    RevnAmount: amount('Revenue', { ...readOnly, editedAs: 'currency' }),
    EffectiveDate: date('Expected close'),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'Description',
    places: {
      primaryItem: 'Description',
      secondaryItem: 'Quantity',
      tertiaryItem: 'RevnAmount',
      quaternaryItem: 'EffectiveDate',
    },
    shownAs: { secondaryItem: 'quantity' },
  },
  selectors: {
    ProdGroupName: {
      targetEntity: 'childRevenue',
      hierarchical: true,
      selectorStyleType: 'selectorStyle2',
      fieldMapping: [
        // The first attribute decides whether a product was chosen.
        { sourceKey: 'Description', targetKey: 'Description' },
        { sourceKey: 'ProdGroupName', targetKey: 'ProductGroupName' },
        { sourceKey: 'ProdGroupId', targetKey: 'ProdGroupId' },
        { sourceKey: 'InventoryItemId', targetKey: 'InventoryItemId' },
      ],
      proposed: [{ sourceKey: 'UnitPrice', targetKey: 'ListPrice' }],
    },
  },
});

/**
 * Each record joins one contact to the deal: OptyConId identifies the membership, and PERPartyId
 * the contact. Only the contact, the role and the main contact flag can be edited here. The name,
 * account, phone numbers, email and refusal of contact are read-only, and each has a pair in the
 * manyToMany link to contacts below, for example PhoneNumber with WorkPhoneNumber. Another detail
 * of the contact therefore needs an attribute here and a pair there. The condition of
 * makeMainContact is false for the person who already has the flag.
 */
const people = collection({
  labels: ['Contact', 'Contacts'],
  key: 'OptyConId',
  attributes: {
    OptyConId: key('Id', readOnly),
    PERPartyId: key('Contact', { mandatory: true }),
    PartyName: text('Name', readOnly),
    AccountName: text('Account', readOnly),
    PhoneNumber: phone('Phone', readOnly),
    MobileNumber: phone('Mobile', readOnly),
    EmailAddress: email('Email', readOnly),
    DoNotContactFlag: hiddenFlag('Do not contact', readOnly),
    RoleCode: choice('Role', 'CONTACT_ROLE'),
    PrimaryFlag: inRole('primaryFlag', flag('Main contact')),
  },
  card: {
    style: cardStyles.avatar,
    avatar: 'PartyName',
    places: {
      primaryItem: 'PartyName',
      secondaryItem: 'RoleCode',
      tertiaryItem: 'AccountName',
      phoneItem: 'PhoneNumber',
      mobileItem: 'MobileNumber',
      emailItem: 'EmailAddress',
      typeItem: 'PrimaryFlag',
    },
  },
  actions: { makeMainContact: '!@PrimaryFlag' },
});

/** Leads from which the deal was created. */
const origins = collection({
  labels: ['Lead', 'Leads'],
  key: 'OptyLeadId',
  attributes: {
    OptyLeadId: key('Id', readOnly),
    LeadNumber: text('Number', { mandatory: true }),
    LeadName: text('Lead', readOnly),
  },
  card: { style: cardStyles.plain, places: { primaryItem: 'LeadName', secondaryItem: 'LeadNumber' } },
});

/**
 * A new deal starts as OPEN, in the stage QUALIFICATION and in EUR. The reason depends on
 * StatusCode, so its choices have to fit the status. In dotted paths such as
 * OpportunityContact.PERPartyId, the part before the dot must match a key in children. People are
 * linked by PartyId, but leads by LeadNumber, not by their LeadId key. The other types store the
 * deal's OptyId as OpportunityId, hence the two names in hasMany. On 10 June, closingSoon finds
 * open deals expected to close by 10 July.
 */
export const opportunities = objectType(
  resource('opportunities', {
    labels: ['Opportunity', 'Opportunities'],
    key: 'OptyId',
    attributes: {
      OptyId: key('Id', readOnly),
      OptyNumber: text('Number', readOnly),
      Name: text('Name', { mandatory: true }),
      TargetPartyId: key('Account'),
      TargetPartyName: text('Account', { ...readOnly, ...scripted }),
      PrimaryContactId: key('Main contact'),
      PrimaryContactPartyName: text('Main contact', { ...readOnly, ...scripted }),
      StatusCode: choice('Status', 'OPPORTUNITY_STATUS', { mandatory: true, defaultValue: 'OPEN', ...scripted }),
      ReasonWonLostCode: choice('Reason', 'OPPORTUNITY_REASON', {
        dependsOn: 'StatusCode',
        isShownByScript: true,
        ...scripted,
      }),
      SalesStage: choice('Stage', 'SALES_STAGE', { defaultValue: 'QUALIFICATION', ...scripted }),
      Revenue: amount('Revenue'),
      /** Shown in forms instead of the revenue, which users can't edit then. Only deals with products have it. */
      ProductTotal: hiddenNumber('Revenue (total of products)', {
        ...readOnly,
        editedAs: 'currency',
        isShownByScript: true,
      }),
      CurrencyCode: choice('Currency', 'CURRENCY', { defaultValue: 'EUR', ...scripted }),
      CrmConversionRate: decimal('Exchange rate', readOnly),
      WinProb: percent('Win probability'),
      EffectiveDate: date('Expected close'),
      // Stage, probability and date before a deal was closed, as JSON. Opening it again restores them. Without a label,
      // descriptions of changes leave it out.
      OpenValues: code(''),
      CriticalFlag: flag('Critical opportunity'),
      Comments: longText('Comments'),
      GeoLocation: code('Position', readOnly),
      OwnerPartyId: key('Owner'),
      OwnerName: text('Owner', readOnly),
      RecordSet: recordSet,
    },
    children: {
      OpportunityContact: people,
      ChildRevenue: revenueLines,
      OpportunityLead: origins,
      Note: notes,
      Attachment: attachments,
    },
  }),
  {
    id: 'Opportunity',
    icon: 'pipeline',
    display: ['Name', 'TargetPartyName'],
    // Customers buy the same things again, so only the stage and the date tell deals with the same name apart.
    searchResult: {
      places: {
        secondaryItem: 'Revenue',
        tertiaryItem: 'TargetPartyName',
        footer1Item: 'SalesStage',
        footer2Item: 'EffectiveDate',
      },
    },
    search: ['Name', 'TargetPartyName', 'OptyNumber', 'PrimaryContactPartyName', 'Comments'],
    related: [
      belongsTo('accounts', 'TargetPartyId', 'PartyId', ['TargetPartyName', 'OrganizationName']),
      belongsTo('contacts', 'PrimaryContactId', 'PartyId', ['PrimaryContactPartyName', 'ContactName']),
      manyToMany(
        'contacts',
        'OpportunityContact.PERPartyId',
        'PartyId',
        ['PartyName', 'ContactName'],
        ['AccountName', 'AccountName'],
        ['PhoneNumber', 'WorkPhoneNumber'],
        ['MobileNumber', 'MobileNumber'],
        ['EmailAddress', 'EmailAddress'],
        ['DoNotContactFlag', 'DoNotContactFlag'],
      ),
      manyToMany('leads', 'OpportunityLead.LeadNumber', 'LeadNumber', ['LeadName', 'Name']),
      hasMany('tasks', 'OptyId', 'OpportunityId'),
      hasMany('appointments', 'OptyId', 'OpportunityId'),
      hasMany('callReports', 'OptyId', 'OpportunityId'),
    ],
    queries: {
      openPipeline: [where('StatusCode', 'equals', 'OPEN')],
      closingSoon: [
        where('StatusCode', 'equals', 'OPEN'),
        // Includes deals that should have closed by now, since they still need attention.
        where('EffectiveDate', 'lte', '[$sysdate+30]'),
      ],
    },
    orders: ['EffectiveDate', '-Revenue', '-WinProb', 'Name'],
    card: {
      style: cardStyles.gauge,
      places: {
        primaryItem: 'Name',
        secondaryItem: 'TargetPartyName',
        tertiaryItem: 'Revenue',
        tertiarySubItem: 'EffectiveDate',
        quaternaryItem: 'SalesStage',
        widgetItem: 'WinProb',
      },
    },
    firstFacts: ['SalesStage', 'PrimaryContactPartyName', 'OwnerName'],
    alsoInLists: [
      'StatusCode',
      'ProductTotal',
      'CurrencyCode',
      'CrmConversionRate',
      'CriticalFlag',
      'PrimaryContactId',
      'OwnerPartyId',
    ],
    actions: ['logCall', 'createTask', 'createAppointment', 'logEmail', 'share', 'edit', 'delete'],
  },
);
