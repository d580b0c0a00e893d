/*
 * Fills one ledger with the records of the demo and returns them by resource. The context carries
 * the ledger, calendar, random generator, owner and products to the functions that add customers
 * and their activities. Records that others refer to come first: products before customers, and
 * known customers before the week and the conversations that look them up by name. The random
 * generator is shared too, so an additional draw at one point changes what is generated after it.
 */
import { addressFormats } from '../addressFormats.ts';
import { findLastContacts } from '../lastContacts.ts';
import { lookupValues } from '../lists.ts';
import { accounts as companies } from '../objects/accounts.ts';
import { addressStyleFormats } from '../objects/addressStyleFormats.ts';
import { objectTypes } from '../objects/index.ts';
import { productGroups, products } from '../objects/products.ts';
import { reportConfigs } from '../objects/reportConfigs.ts';
import { resources } from '../objects/resources.ts';
import { salesSuggestions } from '../objects/salesSuggestions.ts';
import { reportCharts } from '../reports.ts';
import { addHistory, addOwnWeek, addSeries } from './activityRecords.ts';
import { Calendar } from './calendar.ts';
import { colleagues, mailNameOf, mobileOf, nameOf, user } from './colleagues.ts';
import { addCustomer, type DemoContext, type KnownCustomer, type KnownProduct } from './customerRecords.ts';
import { encodeText } from './encoding.ts';
import { generateCustomers } from './generatedCustomers.ts';
import { knownCustomers } from './knownCustomers.ts';
import { type DemoRecord, Ledger } from './ledger.ts';
import { addProductTree } from './productTree.ts';
import { type NonEmpty, Random, toNonEmpty } from './random.ts';
import { addConversations, addNotedCall } from './talkRecords.ts';
import { catalogue } from './world/catalogue.ts';

export interface DemoOptions {
  /** Total number of companies. The known customers are always included. */
  readonly accounts?: number;
  /** Date to which all others are relative. */
  readonly today?: Date;
  /** Another seed creates other companies. */
  readonly seed?: number;
}

function addColleagues(ledger: Ledger): void {
  for (const colleague of colleagues) {
    // The number is the remainder of the id, without leading zeros: an id of 1207 would give 7.
    // Ids that differ by a multiple of 100 would therefore get the same number.
    ledger.add(resources, {
      PartyId: colleague.id,
      PartyNumber: String(colleague.id % 100),
      PartyName: nameOf(colleague),
      PersonFirstName: colleague.firstName,
      PersonLastName: colleague.lastName,
      JobTitle: colleague.job,
      MobileNumber: mobileOf(colleague),
      FormattedPhoneNumber: mobileOf(colleague),
      EmailAddress: `${mailNameOf(colleague)}@corvane.example`,
    });
  }
}

const addProducts = (ledger: Ledger): NonEmpty<KnownProduct> =>
  toNonEmpty(
    catalogue.flatMap(({ name: group, products: groupProducts }) => {
      // The group has to be added before its products, because they store the key that the ledger
      // returns for it.
      const groupId = ledger.add(productGroups, { ProdGroupName: group });
      return groupProducts.map(({ name, price }) => {
        const inGroup = { ProdGroupId: groupId, ProdGroupName: group };
        const values = { Name: name, ...inGroup, ListPrice: price, CurrencyCode: 'EUR', ActiveFlag: true };
        return { id: ledger.add(products, values, 'ProductNumber'), name, groupId, group };
      });
    }),
  );

function addAddressFormats(ledger: Ledger): void {
  for (const [CountryCode, parts] of Object.entries(addressFormats)) {
    // Copies each part, so that the records don't share these objects with the definition of the
    // address formats.
    const AddressStyleFormatLayout = parts.map((part) => ({ ...part }));
    ledger.add(addressStyleFormats, { CountryCode, AddressStyleFormatLayout });
  }
}

/**
 * The suggestion describes a task that the app can create, already filled in with the company and
 * its main contact. The explanation shown with it takes its number from the customer, such as "No
 * contact for 41 days".
 */
function addSuggestion({ id, customer, mainContact }: KnownCustomer, { ledger, calendar }: DemoContext): void {
  const suggestion = {
    resource: 'activities',
    alias: 'tasks',
    userAction: { type: 'create' },
    userActionData: {
      ActivityFunctionCode: 'TASK',
      Subject: `Call ${customer.name}`,
      AccountId: id,
      AccountName: customer.name,
      DueDate: calendar.day(1),
      PrimaryContactId: mainContact.id,
      PrimaryContactName: mainContact.name,
      ActivityContact: {
        count: 1,
        items: [{ ContactId: mainContact.id, ContactName: mainContact.name, PrimaryContactFlag: true }],
      },
    },
    userActionAdditionalData: {
      explainability: { resource: 'accounts', textTrigger: `No contact for ${customer.daysSinceContact} days` },
    },
  };
  // The suggestion itself is stored as encoded JSON text in a single attribute. ParentObjectId
  // repeats the id of the company outside that text, where it can be read without decoding.
  ledger.add(salesSuggestions, {
    Suggestion: encodeText(JSON.stringify(suggestion)),
    RecipientResponseCode: 'NEW',
    ParentObjectTypeCode: 'accounts',
    ParentObjectId: id,
    CreationDate: calendar.moment(-1),
    LastUpdateDate: calendar.moment(-1),
  });
}

/** Creates the records of a company that sells cold rooms and freezers in the southwest of Ireland, by resource. */
export function createDemoData(options: DemoOptions = {}): Readonly<Record<string, readonly DemoRecord[]>> {
  const { accounts = 200, today = new Date(), seed = 1 } = options;
  const ledger = new Ledger([companies, ...objectTypes]);
  // The products are added while this object is being built, which is why addProducts takes the
  // ledger instead of the context.
  const context: DemoContext = {
    ledger,
    calendar: new Calendar(today),
    random: new Random(seed),
    owner: { id: user.id, name: nameOf(user) },
    products: addProducts(ledger),
  };
  addProductTree(ledger, context.products);
  addColleagues(ledger);
  // Leaves out objectResource, and stores the rest of each chart as the record.
  for (const { objectResource, ...chart } of reportCharts) ledger.add(reportConfigs, chart);
  const customersByName = new Map(knownCustomers.map((customer) => [customer.name, addCustomer(customer, context)]));
  addOwnWeek(customersByName, context);
  addConversations(customersByName, context);
  // The limit is exclusive, so a customer with exactly 30 days gets no suggestion. Generated
  // customers never get one, whatever their number of days.
  for (const customer of customersByName.values())
    if (customer.customer.daysSinceContact > 30) addSuggestion(customer, context);
  // Known customers count towards the total: 200 accounts mean 7 known and 193 generated ones. For
  // a total below 7 the difference is negative, and the limit of 0 prevents generating any. All
  // companies are generated before the first one is added, so their random values are drawn ahead
  // of those for their records.
  for (const generated of generateCustomers(Math.max(0, accounts - customersByName.size), context.random)) {
    const customer = addCustomer(generated, context);
    addNotedCall(customer, context);
    addHistory(customer, context);
  }
  addSeries(context);
  // Derives the last contact from the records collected so far, so this has to follow the steps
  // that add activities and conversations.
  for (const [id, LastContactDate] of findLastContacts((resource) => ledger.records[resource]))
    ledger.complete(companies, Number(id), { LastContactDate });
  addAddressFormats(ledger);
  // The lookups bypass the ledger, as they come directly from the lists of values.
  return { ...ledger.records, lookups: lookupValues() };
}
