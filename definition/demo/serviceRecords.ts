/*
 * Derives read-only records from the finished demo accounts and contacts, and from the fixed lists
 * of places, so the accounts must be complete before this runs. Nothing here is random: the
 * position of an account in the list decides its news, and its own attributes decide its
 * recommendations and changes. One calendar, built from `today`, supplies the dates of news and
 * recommendations, so that they stay consistent with each other.
 */
import { type PlaceKind, placeLevels } from '../addressFormats.ts';
import { territories } from '../territories.ts';
import { Calendar } from './calendar.ts';
import type { DemoRecord } from './ledger.ts';
import { abroad } from './world/abroad.ts';
import { otherTowns, places } from './world/places.ts';
import { positions } from './world/positions.ts';

const towns = [...places, ...otherTowns];

/** Maximum number of accounts that the services know. */
const maxAccounts = 200;

/**
 * The order matters, because an account's position selects where in this list its stories begin.
 * Tags must be unique, as they become part of SignalId.
 */
const stories = [
  { tag: 'expansion', source: 'Munster Business Post', news: 'plans a second site' },
  { tag: 'contract', source: 'Food Trade Weekly', news: 'wins a supermarket contract' },
  { tag: 'people', source: 'Southern Courier', news: 'names a new head of operations' },
  { tag: 'energy', source: 'Cold Chain Review', news: 'sets out to halve its energy bill' },
  { tag: 'award', source: 'Food Trade Weekly', news: 'takes gold at the national food awards' },
] as const;

/** Returns up to three news stories about a company, some weeks apart. */
function signalsOf(
  { LumafactCompanyId: id = '', OrganizationName: name = '' }: DemoRecord,
  accountIndex: number,
  calendar: Calendar,
) {
  // The list is doubled so that a selection can run past its end. The account at index 4 starts at
  // the fifth story and takes 3 - 0 = 3: award, expansion and contract. Index 3 takes 3 - 3 = 0,
  // so every fourth account has no news. At most three of five stories are taken, so none repeats.
  const companyStories = [...stories, ...stories].slice(accountIndex % stories.length).slice(0, 3 - (accountIndex % 4));
  // At index 4, the three stories are 5, 25 and 45 days old: 1 + 4, plus 20 for each further
  // story.
  return companyStories.map(({ tag, source, news }, index) => ({
    SignalId: `${id}-${tag}`,
    CompanyId: id,
    CompanyName: name,
    Date: calendar.day(-(1 + (accountIndex % 9) + 20 * index)),
    Tag: tag,
    Title: `${name} ${news}`,
    Source: source,
    Url: `https://news.example/${id}/${tag}`,
  }));
}

/**
 * Builds all three suggestions first and then keeps those whose condition holds, so an account can
 * end up with none.
 */
function recommendationsFor(account: DemoRecord, isCallable: boolean, calendar: Calendar): readonly DemoRecord[] {
  // The contact defaults to null because JSON.stringify drops undefined fields but keeps null
  // ones, so both contact fields remain in the action's data.
  const {
    PartyId: id = 0,
    OrganizationName: name = '',
    PrimaryContactPartyId = null,
    PrimaryContactName = null,
    LastContactDate,
    AccountScore,
    NumberOfOpenOpportunities,
  } = account;
  const call = {
    RecommendationSourceType: 'SALES_SUGGESTIONS',
    RecommendationSourceSubType: 'FOLLOW_UP',
    RecommendationText: `Call ${name}`,
    RecommendedAction: JSON.stringify([{ Resource: 'activities', ResourceAlias: 'tasks' }]),
    RecommendationActOnData: JSON.stringify({
      ActivityFunctionCode: 'TASK',
      AccountId: id,
      AccountName: name,
      PrimaryContactId: PrimaryContactPartyId,
      PrimaryContactName,
      DueDate: calendar.day(1),
    }),
    RecommendationExplainability: JSON.stringify({ resource: 'accounts', textTrigger: 'No contact for over a month' }),
  };
  const review = {
    RecommendationSourceType: 'SALES_INSIGHTS',
    RecommendationSourceSubType: 'ACCOUNT_HEALTH',
    RecommendationText: 'Offer a service review',
    RecommendationDetail: 'The health score of this account is below average.',
  };
  const nextStep = {
    RecommendationSourceType: 'NEXT_BEST_ACTION',
    RecommendationSourceSubType: 'NEXT_STEP',
    RecommendationText: 'Agree on a date for the decision',
    RecommendationDetail: 'Opportunities with an agreed date close sooner.',
  };
  // The order here is the order of display positions. Dates are compared as text. A missing score
  // or count becomes NaN, which fails both comparisons, and a score of exactly 50 needs no review.
  const applicable = [
    ...(isCallable && String(LastContactDate) < calendar.day(-30) ? [call] : []),
    ...(Number(AccountScore) < 50 ? [review] : []),
    ...(Number(NumberOfOpenOpportunities) > 0 ? [nextStep] : []),
  ];
  // Numbering after the selection leaves no gaps: if only the review and the next step apply, they
  // get positions 1 and 2. The subtype makes the identifier unique within an account.
  return applicable.map((recommendation, index) => ({
    RecommendationSourceId: `${id}-${recommendation.RecommendationSourceSubType}`,
    ObjectType: 'accounts',
    ObjectId: id,
    Position: index + 1,
    ...recommendation,
  }));
}

/** Creates a place with the names of all larger places that contain it. */
function placeRecord(CountryCode: string, kind: PlaceKind, ...names: readonly string[]): DemoRecord {
  // The country comes first, so it fills GeographyLevel1Value, and its code stands in if the
  // territory isn't listed. For Mallow, the county follows as level 2 and the town as level 3, as
  // far as `placeLevels` allows for the kind.
  const placeNames = [territories.find(({ code }) => code === CountryCode)?.name ?? CountryCode, ...names];
  return {
    CountryCode,
    GeographyType: kind,
    GeographyValue: names.at(-1) ?? '',
    ...Object.fromEntries(
      placeNames.slice(0, placeLevels[kind]).map((name, index) => [`GeographyLevel${index + 1}Value`, name]),
    ),
  };
}

function geographies(): readonly DemoRecord[] {
  // Many towns share a county, so the set keeps one record for each.
  const counties = [...new Set(towns.map(({ county }) => county))].map((county) => placeRecord('IE', 'STATE', county));
  const cities = towns.map(({ town, county }) => placeRecord('IE', 'CITY', county, town));
  // Each region precedes its cities, and each city its postal codes, so every level gets a record
  // of its own.
  const foreignPlaces = Object.entries(abroad).flatMap(([country, regions]) =>
    Object.entries(regions).flatMap(([region, cities]) => [
      placeRecord(country, 'STATE', region),
      ...Object.entries(cities).flatMap(([city, postalCodes]) => [
        placeRecord(country, 'CITY', region, city),
        ...postalCodes.map((postalCode) => placeRecord(country, 'POSTAL_CODE', region, city, postalCode)),
      ]),
    ]),
  );
  // Numbers are given after the lists are joined, which keeps them unique across all three.
  // Inserting a place shifts the numbers of those after it.
  return [...counties, ...cities, ...foreignPlaces].map((place, index) => ({
    GeographyIdentifierId: index + 1,
    ...place,
  }));
}

/** Returns the addresses that can be searched on a map: towns, and the addresses of customers. */
function mapAddresses(accounts: readonly DemoRecord[]): readonly DemoRecord[] {
  // Positions are listed by town name alone, so the county is looked up here. A town that isn't
  // found is shown without a county.
  const counties = new Map(towns.map(({ town, county }) => [town, county]));
  const townAddresses = Object.entries(positions).map(([town, position]) => ({
    fullAddress: [town, counties.get(town), 'Ireland'].filter(Boolean).join(', '),
    position: position.join(),
  }));
  // Only the first address of an account counts, and accounts without one are left out.
  const customers = accounts.flatMap(({ Address, GeoLocation = '' }) => {
    const [address] = Array.isArray(Address) ? Address : [];
    return address ? [{ fullAddress: address.FormattedAddress ?? '', position: GeoLocation }] : [];
  });
  return [...townAddresses, ...customers];
}

/**
 * Creates the records of the server's other services, for which the app has no object types. They are grouped by
 * resource, with the key attribute of each.
 */
export function createServiceRecords(data: Readonly<Record<string, readonly DemoRecord[]>>, today = new Date()) {
  const { accounts = [], contacts = [] } = data;
  const calendar = new Calendar(today);
  // The keys of contacts who don't want to be contacted. An account whose primary contact is among
  // them gets no suggestion to call.
  const refusing = new Set(contacts.filter((each) => each.DoNotContactFlag).map(({ PartyId }) => PartyId));
  // All services share this selection, so they cover the same accounts.
  const indexedAccounts = accounts.slice(0, maxAccounts);
  return {
    companySignals: {
      key: 'SignalId',
      records: indexedAccounts.flatMap((account, index) => signalsOf(account, index, calendar)),
    },
    recommendations: {
      key: 'RecommendationSourceId',
      records: indexedAccounts.flatMap((account) =>
        recommendationsFor(account, !refusing.has(account.PrimaryContactPartyId), calendar),
      ),
    },
    accountChanges: {
      key: 'ChangeId',
      records: indexedAccounts.flatMap(({ PartyId = 0, OwnerName = '', NextStep, LastUpdateDate = '' }, index) =>
        NextStep
          ? [{ ChangeId: index + 1, AccountId: PartyId, AuthorName: OwnerName, NextStep, CreationDate: LastUpdateDate }]
          : [],
      ),
    },
    mapAddresses: { key: 'fullAddress', records: mapAddresses(indexedAccounts) },
    addressGeographies: { key: 'GeographyIdentifierId', records: geographies() },
  };
}
