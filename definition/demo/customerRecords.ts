/*
 * Turns the description of a demo customer into linked ledger records: the account, its contacts,
 * its deals with an order for each won one, and sometimes a lead and an asset. The account is
 * added first and the rest follows, because later records store keys that the ledger returned for
 * earlier ones. Related records also hold copies of names and phone numbers, so the same variables
 * feed the copies. The result keeps the keys for the code that adds activities.
 */
import { formatAddress } from '../addressFormats.ts';
import { findConversionRate, toCompanyCurrency } from '../currencies.ts';
import { accounts } from '../objects/accounts.ts';
import { assets } from '../objects/assets.ts';
import { contacts } from '../objects/contacts.ts';
import { leads } from '../objects/leads.ts';
import { opportunities } from '../objects/opportunities.ts';
import { salesOrders } from '../objects/salesOrders.ts';
import type { Calendar } from './calendar.ts';
import { mailNameOf, nameOf } from './colleagues.ts';
import type { Customer, Deal, Person } from './customer.ts';
import { positionOf } from './customerPosition.ts';
import { encodeText } from './encoding.ts';
import { knownCustomers } from './knownCustomers.ts';
import type { DemoRecord, Ledger } from './ledger.ts';
import { makeDocument } from './proposalDocument.ts';
import type { NonEmpty, Random } from './random.ts';
import { stages } from './world/catalogue.ts';

export interface KnownProduct {
  readonly id: number;
  readonly name: string;
  readonly groupId: number;
  readonly group: string;
}

/** Objects that are needed to create demo records. */
export interface DemoContext {
  readonly ledger: Ledger;
  readonly calendar: Calendar;
  readonly random: Random;
  /**
   * Owner of the accounts, contacts, deals and leads, and author of the notes.
   */
  readonly owner: { readonly id: number; readonly name: string };
  readonly products: NonEmpty<KnownProduct>;
}

/**
 * Deal with the key of its opportunity record, which orders and activities refer to.
 */
export interface KnownDeal extends Deal {
  readonly id: number;
}

export interface KnownCustomer {
  readonly id: number;
  readonly customer: Customer;
  /**
   * First person of the customer. Deals, leads and activities copy these values, so they must
   * equal the ones in the contact's own record.
   */
  readonly mainContact: {
    readonly id: number;
    readonly name: string;
    readonly email: string;
    readonly phone: string;
    /**
     * False if the contact has no mobile number. Spreading false adds nothing, so records then
     * lack the attribute.
     */
    readonly mobile: string | false;
    readonly refusesContact: boolean;
  };
  /**
   * In the order of the customer's deals. Activities use the first one.
   */
  readonly deals: readonly KnownDeal[];
}

/**
 * Decomposing accented letters first keeps their base letter, so é becomes e instead of
 * disappearing. Spaces and hyphens are removed: Co-op becomes coop.
 */
const domainOf = ({ name }: Customer) =>
  `${name
    .normalize('NFD')
    .replace(/[^A-Za-z0-9]/g, '')
    .toLowerCase()}.example`;

function addressOf({ street, place }: Customer, random: Random): DemoRecord {
  // The area is followed by one of 15 letters and a three-digit number. The bound 14 is the index
  // of the last letter and must change with the string.
  const PostalCode = `${place.area} ${'ACDEFHKNPRTVWXY'.charAt(random.integer(0, 14))}${random.integer(100, 999)}`;
  const address = { Address1: street, City: place.town, State: place.county, PostalCode, Country: 'IE' };
  return { AddressType: 'OFFICE', ...address, ...formatAddress(address), PrimaryFlag: true };
}

/**
 * The age is a positive number of days, negated for the calendar. The text is wrapped in a
 * paragraph before encoding, so the stored note is encoded markup.
 */
const note = (text: string, { calendar, owner }: DemoContext, daysAgo: number): DemoRecord => ({
  NoteTxt: encodeText(`<p>${text}</p>`),
  NoteTypeCode: 'GENERAL',
  VisibilityCode: 'INTERNAL',
  PartyName: owner.name,
  CreationDate: calendar.moment(-daysAgo),
});

/**
 * Adds one contact and returns the values that other records copy from it.
 */
function addContact(person: Person, accountId: number, customer: Customer, context: DemoContext) {
  const { ledger, calendar, random, owner } = context;
  const { place } = customer;
  const name = nameOf(person);
  const email = `${mailNameOf(person)}@${domainOf(customer)}`;
  // The first character of the dialling code is dropped after the country code, so a code 022
  // gives +353 22. For main contacts, phoneOf splits this number at its spaces, so the order has
  // to stay: country, area, then the rest.
  const phone = `+353 ${place.dialling.slice(1)} ${random.integer(10, 99)} ${random.integer(100, 999)}`;
  const mobile = random.chance(0.8) && `+353 87 ${random.integer(100, 999)} ${random.integer(1000, 9999)}`;
  // The app suggests calls to known customers.
  const refusesContact = random.chance(0.04) && !knownCustomers.includes(customer);
  const key = ledger.add(
    contacts,
    {
      ContactName: name,
      PersonFirstName: person.firstName,
      PersonLastName: person.lastName,
      JobTitle: person.job,
      AccountPartyId: accountId,
      AccountName: customer.name,
      WorkPhoneNumber: phone,
      FormattedPhoneNumber: phone,
      ...(mobile && { MobileNumber: mobile, FormattedMobileNumber: mobile }),
      EmailAddress: email,
      City: place.town,
      GeoLocation: positionOf(customer),
      DoNotContactFlag: refusesContact,
      OwnerPartyId: owner.id,
      OwnerName: owner.name,
      CreationDate: calendar.moment(-500),
      LastUpdateDate: calendar.moment(-random.integer(1, 300)),
      Address: [addressOf(customer, random)],
    },
    'PartyNumber',
  );
  return { id: key, name, email, phone, mobile, refusesContact };
}

function addDeal(
  deal: Deal,
  accountId: number,
  customer: Customer,
  contact: KnownCustomer['mainContact'],
  context: DemoContext,
) {
  const { ledger, calendar, random, owner, products } = context;
  const product = random.pick(products);
  // Takes the last stage whose probability doesn't exceed the deal's, which is the closest one as
  // long as the stages rise in probability. With stages at 20 and 50, for example, a deal at 40
  // gets the one at 20. Without a match it's QUALIFICATION. Closed deals store their outcome
  // instead.
  const stage = stages.findLast(({ probability }) => probability <= deal.probability)?.code ?? 'QUALIFICATION';
  // The single product line carries the whole revenue with quantity 1, so line, product total and
  // deal agree. The creation date counts back from closing: a deal that closes in 30 days was
  // created 170 days ago.
  return ledger.add(
    opportunities,
    {
      Name: deal.name,
      TargetPartyId: accountId,
      TargetPartyName: customer.name,
      GeoLocation: positionOf(customer),
      PrimaryContactId: contact.id,
      PrimaryContactPartyName: contact.name,
      StatusCode: deal.outcome ?? 'OPEN',
      ...(deal.outcome && { ReasonWonLostCode: deal.outcome === 'WON' ? 'SERVICE_WON' : 'PRICE_LOST' }),
      SalesStage: deal.outcome ?? stage,
      Revenue: deal.revenue,
      ProductTotal: deal.revenue,
      CurrencyCode: deal.currency ?? 'EUR',
      CrmConversionRate: findConversionRate(deal.currency) ?? 1,
      WinProb: deal.probability,
      EffectiveDate: calendar.day(deal.closesIn),
      CriticalFlag: deal.revenue >= 100_000 && !deal.outcome,
      OwnerPartyId: owner.id,
      OwnerName: owner.name,
      CreationDate: calendar.moment(deal.closesIn - 200),
      LastUpdateDate: calendar.moment(-random.integer(1, 30)),
      OpportunityContact: [
        {
          PERPartyId: contact.id,
          PartyName: contact.name,
          AccountName: customer.name,
          PhoneNumber: contact.phone,
          ...(contact.mobile && { MobileNumber: contact.mobile }),
          EmailAddress: contact.email,
          DoNotContactFlag: contact.refusesContact,
          RoleCode: 'DECIDES',
          PrimaryFlag: true,
        },
      ],
      ChildRevenue: [
        {
          InventoryItemId: product.id,
          Description: product.name,
          ProdGroupId: product.groupId,
          ProdGroupName: product.group,
          Quantity: 1,
          UnitPrice: deal.revenue,
          RevnAmount: deal.revenue,
          EffectiveDate: calendar.day(deal.closesIn),
        },
      ],
    },
    'OptyNumber',
  );
}

/** Adds the order for a deal that was won. */
function addOrder(
  { name, revenue, currency, closesIn, id: deal }: KnownDeal,
  accountId: number,
  customer: Customer,
  context: DemoContext,
) {
  const { ledger, calendar } = context;
  const lines = [`Proposal: ${name}`, `For ${customer.name}`, `Total: ${currency ?? 'EUR'} ${revenue}`];
  // The closing day serves as the day of the order, its creation and its last update. It's
  // negative for a closed deal, so the order lies in the past.
  ledger.add(
    salesOrders,
    {
      Name: name,
      BuyingPartyId: accountId,
      BuyingPartyName: customer.name,
      OpportunityId: deal,
      OpportunityName: name,
      OrderTotal: revenue,
      CurrencyCode: currency ?? 'EUR',
      OrderedDate: calendar.day(closesIn),
      CreationDate: calendar.moment(closesIn),
      LastUpdateDate: calendar.moment(closesIn),
      Attachment: [
        {
          Title: 'Proposal',
          FileName: 'proposal.pdf',
          DatatypeCode: 'FILE',
          UploadedFileContentType: 'application/pdf',
          FileContents: encodeText(makeDocument(lines)),
        },
      ],
    },
    'OrderNumber',
  );
}

/** Returns the parts of a contact's phone number for forms, and the complete number for pages. */
function phoneOf({ phone }: KnownCustomer['mainContact']): DemoRecord {
  // Drops the plus sign and splits at the spaces: +353 22 45 678 gives 353, 22 and 45 678. The
  // local number contains a space itself, so the remaining parts are joined again.
  const [country = '', area = '', ...number] = phone.slice(1).split(' ');
  return {
    PrimaryContactPhoneCountryCode: country,
    PrimaryContactPhoneAreaCode: area,
    PrimaryContactPhoneNumber: number.join(' '),
    PrimaryContactFormattedPhoneNumber: phone,
  };
}

function addLead(
  accountId: number,
  customer: Customer,
  contact: KnownCustomer['mainContact'],
  context: DemoContext,
): void {
  const { ledger, calendar, random, owner, products } = context;
  const product = random.pick(products);
  // Decides both the status and the date, so that only qualified leads have a date. The ranges
  // below keep the dates in order: created at least 4 days ago, qualified 3 days ago, updated 1 to
  // 3 days ago.
  const isQualified = random.chance(0.4);
  ledger.add(
    leads,
    {
      Name: `${product.group} for ${customer.name}`,
      StatusCode: isQualified ? 'QUALIFIED' : 'UNQUALIFIED',
      ...(isQualified && { QualifiedDate: calendar.moment(-3) }),
      Rank: random.pick(['HOT', 'WARM', 'COOL']),
      SourceCode: random.pick(['WEB', 'FAIR', 'PARTNER', 'SERVICE']),
      CustomerId: accountId,
      CustomerPartyName: customer.name,
      PrimaryContactId: contact.id,
      PrimaryContactPartyName: contact.name,
      PrimaryContactEmailAddress: contact.email,
      ...phoneOf(contact),
      ContactDoNotContactFlag: contact.refusesContact,
      PrimaryContactCountry: 'IE',
      PrimaryContactAddress1: customer.street,
      PrimaryContactCity: customer.place.town,
      PrimaryContactState: customer.place.county,
      GeoLocation: positionOf(customer),
      BudgetAmount: random.integer(2, 60) * 1000,
      CurrencyCode: 'EUR',
      Score: random.integer(10, 95),
      OwnerId: owner.id,
      OwnerPartyName: owner.name,
      CreationDate: calendar.moment(-random.integer(4, 60)),
      LastUpdateDate: calendar.moment(-random.integer(1, 3)),
      WqjProdAssoc1: [
        {
          InventoryItemId: product.id,
          ProductItemDescription: product.name,
          ProductGroupId: product.groupId,
          ProductGroupName: product.group,
          Quantity: 1,
        },
      ],
    },
    'LeadNumber',
  );
}

function addAsset(accountId: number, customer: Customer, { ledger, calendar, random, products }: DemoContext): void {
  // The installation lies at least 100 days back, so it never comes after the creation of the
  // record, which is fixed at 100 days ago. The next service can be up to 20 days overdue.
  const product = random.pick(products);
  ledger.add(
    assets,
    {
      Description: product.name,
      InventoryItemId: product.id,
      SerialNumber: `CF-${random.integer(10_000, 99_999)}`,
      StatusCode: random.chance(0.1) ? 'FAULTY' : 'IN_SERVICE',
      CustomerId: accountId,
      CustomerName: customer.name,
      InstalledDate: calendar.day(-random.integer(100, 3000)),
      NextServiceDate: calendar.day(random.integer(-20, 300)),
      CreationDate: calendar.moment(-100),
      LastUpdateDate: calendar.moment(-random.integer(1, 90)),
    },
    'AssetNumber',
  );
}

/** Adds a company with its contacts, deals, leads and assets. */
export function addCustomer(customer: Customer, context: DemoContext): KnownCustomer {
  const { ledger, calendar, random, owner } = context;
  const { place, nextStep, isReadOnly } = customer;
  // Closed deals don't count towards the account's number and sum of open opportunities.
  const open = customer.deals.filter(({ outcome }) => !outcome);
  // The account comes first because its key goes into the other records. Revenues are converted
  // before they are added, since deals can have different currencies: 1000 GBP count as 1150 EUR.
  // A health of 70 gives tier A, 69 gives B and 39 gives C. One won deal makes the company a
  // customer, as does a staff above 150.
  const id = ledger.add(
    accounts,
    {
      OrganizationName: customer.name,
      Type: customer.deals.some(({ outcome }) => outcome === 'WON') || customer.staff > 150 ? 'CUSTOMER' : 'PROSPECT',
      IndustryCode: customer.industry,
      EmployeesTotal: customer.staff,
      PhoneNumber: `+353 ${place.dialling.slice(1)} ${random.integer(10, 99)} ${random.integer(100, 999)}`,
      EmailAddress: `office@${domainOf(customer)}`,
      URL: `https://www.${domainOf(customer)}`,
      LumafactCompanyId: domainOf(customer),
      AddressLine1: customer.street,
      City: place.town,
      County: place.county,
      Country: 'IE',
      GeoLocation: positionOf(customer),
      AccountScore: customer.health,
      AccountScoringTier: customer.health >= 70 ? 'A' : customer.health >= 40 ? 'B' : 'C',
      ...(nextStep && { NextStep: nextStep }),
      CreditLimit: customer.credit,
      CurrencyCode: 'EUR',
      NumberOfOpenOpportunities: open.length,
      SumOfOpenOpportunitiesRevenue: open.reduce(
        (sum, { revenue, currency }) => sum + toCompanyCurrency(revenue, currency),
        0,
      ),
      OwnerPartyId: owner.id,
      OwnerName: owner.name,
      FavoriteAccountFlag: customer.isFavorite ?? false,
      ...(isReadOnly && { UpdateFlag: false, DeleteFlag: false }),
      CreationDate: calendar.moment(-900),
      LastUpdateDate: calendar.moment(-customer.daysSinceContact),
      Address: [addressOf(customer, random)],
      Note: [
        note(
          `Spoke with ${nameOf(customer.people[0])}. Deliveries only before noon.`,
          context,
          customer.daysSinceContact,
        ),
      ],
    },
    'PartyNumber',
  );
  const [first, ...others] = customer.people;
  const mainContact = addContact(first, id, customer, context);
  for (const person of others) addContact(person, id, customer, context);
  // The account was added before its contacts existed, so its primary contact is filled in now.
  ledger.complete(accounts, id, {
    PrimaryContactPartyId: mainContact.id,
    PrimaryContactName: mainContact.name,
    PrimaryContactEmail: mainContact.email,
  });
  // Deals store the main contact's key. Their own new keys are kept for orders and activities.
  const deals = customer.deals.map((deal) => ({ ...deal, id: addDeal(deal, id, customer, mainContact, context) }));
  // An order refers to its deal by key, so this runs after the deals are added. Open and lost
  // deals get none.
  for (const deal of deals) if (deal.outcome === 'WON') addOrder(deal, id, customer, context);
  if (random.chance(0.4)) addLead(id, customer, mainContact, context);
  if (random.chance(0.5)) addAsset(id, customer, context);
  return { id, customer, mainContact, deals };
}
