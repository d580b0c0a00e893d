/*
 * Holds the fixed choices of the app, such as statuses, countries and sales stages, and turns them
 * into flat records for a lookup resource. The tables are built once when the module loads; the
 * country and dialling lists come from the territory data instead of being typed here. Attributes
 * refer to a list by its name, while the lookup records are made on demand by walking through all
 * lists in the order in which they are written. Extra facts, such as the dialling code of a
 * country, are joined in during that walk, so they never appear in the tables themselves.
 */
import { diallingTerritories, type Territory, territories } from './territories.ts';

/**
 * A flat set of texts by code. It serves both as a whole list without a parent and as one group
 * inside a dependent list.
 */
type Values = Readonly<Record<string, string>>;

/** Meanings by code. If the list depends on another one, its values are grouped by that list's codes. */
type ValueList = Readonly<Record<string, string | Values>>;

/**
 * Codes are what records store, so changing one cuts existing data off from its label, while a
 * label can be reworded freely. OPPORTUNITY_REASON is the only grouped list: its outer keys must
 * be codes of OPPORTUNITY_STATUS. OPEN has no group there, so an open opportunity has no reasons
 * to offer. The check with "satisfies" tests the shape of each list but keeps the exact names,
 * which the type below needs.
 */
const valueLists = {
  ACCOUNT_TIER: { A: 'A', B: 'B', C: 'C' },
  ACCOUNT_TYPE: { CUSTOMER: 'Customer', PROSPECT: 'Prospect', PARTNER: 'Partner' },
  ACTIVITY_STATUS: {
    NOT_STARTED: 'Not started',
    IN_PROGRESS: 'In progress',
    COMPLETE: 'Completed',
    ON_HOLD: 'On hold',
    CANCELED: 'Canceled',
  },
  ACTIVITY_TYPE: {
    MEETING: 'Meeting',
    SITE_VISIT: 'Site visit',
    CALL: 'Call',
    DEMO: 'Demo',
    EMAIL: 'Email',
    FOLLOW_UP: 'Follow-up',
  },
  ADDRESS_TYPE: { OFFICE: 'Office', PLANT: 'Plant', DELIVERY: 'Delivery', BILLING: 'Billing' },
  ASSET_STATUS: { IN_SERVICE: 'In service', FAULTY: 'Faulty', RETIRED: 'Retired' },
  CALL_OUTCOME: {
    SPOKEN: 'Spoke with the contact',
    MESSAGE: 'Left a message',
    CALL_BACK: 'Asked for a callback',
    NOT_REACHED: 'No answer',
  },
  CHANNEL: {
    CRV_WQP_PHONE: 'Phone',
    CRV_WQP_WEB_CONFERENCE: 'Video call',
    CRV_WQP_SMS: 'Text message',
    CRV_WQP_CHAT: 'Chat',
  },
  CHART_TYPE: {
    CRV_AREA: 'Area chart',
    CRV_BAR: 'Bar chart',
    CRV_BUBBLE: 'Bubble chart',
    CRV_COMBO: 'Combination chart',
    CRV_DONUT: 'Donut chart',
    CRV_FUNNEL: 'Funnel chart',
    CRV_PIE: 'Pie chart',
    CRV_SCATTER: 'Scatter chart',
  },
  CONTACT_ROLE: { DECIDES: 'Decision maker', ADVISES: 'Advisor', USES: 'User', PAYS: 'Budget owner' },
  CERTIFICATE: {
    HACCP: 'HACCP',
    BRCGS: 'BRCGS Food Safety',
    ISO_22000: 'ISO 22000',
    ORGANIC: 'Organic',
    HALAL: 'Halal',
    GDP: 'Good distribution practice',
  },
  CONTACT_METHOD: { PHONE: 'Phone', EMAIL: 'Email', TEXT: 'Text message' },
  COUNTRY: Object.fromEntries(territories.map(({ code, name }) => [code, name])),
  CURRENCY: { EUR: 'Euro', GBP: 'British pound', USD: 'US dollar' },
  DIALLING_CODE: Object.fromEntries(diallingTerritories.map(({ dialling, name }) => [dialling, name])),
  DIRECTION: { CRV_WQP_OUTBOUND: 'Outbound', CRV_WQP_INBOUND: 'Inbound' },
  INDUSTRY: {
    DAIRY: 'Dairy processing',
    MEAT: 'Meat processing',
    SEAFOOD: 'Fish and seafood',
    BAKERY: 'Bakery',
    DRINKS: 'Beverages',
    LOGISTICS: 'Cold storage and transport',
    RETAIL: 'Food retail',
    FEED: 'Grain and feed',
    PHARMA: 'Pharmaceuticals',
  },
  LEAD_RANK: { HOT: 'Hot', WARM: 'Warm', COOL: 'Cool' },
  LEAD_REJECT_REASON: {
    NOT_MINE: 'Not my area',
    NO_TIME: 'No time',
    WRONG_DETAILS: 'Can’t be reached',
    KNOWN: 'Duplicate lead',
  },
  LEAD_RETIRE_REASON: {
    NO_INTEREST: 'No interest',
    NO_MONEY: 'No budget',
    WENT_ELSEWHERE: 'Chose a competitor',
    NO_ANSWER: 'No answer',
  },
  LEAD_SOURCE: { WEB: 'Website', FAIR: 'Trade show', PARTNER: 'Partner', SERVICE: 'Service engineer', CALL: 'Call' },
  LEAD_STATUS: {
    UNQUALIFIED: 'Unqualified',
    QUALIFIED: 'Qualified',
    CONVERTED: 'Converted',
    RETIRED: 'Retired',
    REJECTED: 'Rejected',
  },
  MESSAGE_TYPE: { CRV_WQP_OUTBOUND: 'Outbound', CRV_WQP_INBOUND: 'Inbound' },
  NOTE_VISIBILITY: { INTERNAL: 'Shared', PRIVATE: 'Private' },
  NOTE_TYPE: { GENERAL: 'General', SPECIAL: 'Special', REFERENCE: 'Reference' },
  OBJECTIVE: {
    MEASURE: 'Measure the site',
    DECISION: 'Find out who decides',
    BUDGET: 'Confirm the budget',
    DATE: 'Agree on a date',
    SAFETY: 'Check the safety rules',
    REFERENCE: 'Offer a reference visit',
  },
  INVITATION_ANSWER: {
    NO_ACTION: 'Not answered',
    ACCEPT: 'Accept',
    TENTATIVELY_ACCEPT: 'Tentative',
    REJECT: 'Decline',
  },
  COLLEAGUE_ANSWER: { ACCEPT: 'Accepted', TENTATIVELY_ACCEPT: 'Tentative', REJECT: 'Declined' },
  OPPORTUNITY_REASON: {
    WON: { PRICE_WON: 'Price', SERVICE_WON: 'Local service', TRUST: 'Long-standing relationship' },
    LOST: { PRICE_LOST: 'Price', DELIVERY: 'Delivery time', RIVAL: 'Chose a competitor', NO_BUDGET: 'No budget' },
    NO_SALE: { POSTPONED: 'Postponed', CANCELED: 'Project canceled' },
  },
  OPPORTUNITY_STATUS: { OPEN: 'Open', WON: 'Won', LOST: 'Lost', NO_SALE: 'No sale' },
  PRIORITY: { 1: 'High', 2: 'Medium', 3: 'Low' },
  MONTH: {
    JANUARY: 'January',
    FEBRUARY: 'February',
    MARCH: 'March',
    APRIL: 'April',
    MAY: 'May',
    JUNE: 'June',
    JULY: 'July',
    AUGUST: 'August',
    SEPTEMBER: 'September',
    OCTOBER: 'October',
    NOVEMBER: 'November',
    DECEMBER: 'December',
  },
  RECURRENCE: { '(none)': 'Never', DAILY: 'Daily', WEEKLY: 'Weekly', MONTHLY: 'Monthly', YEARLY: 'Yearly' },
  RECURRENCE_DAY: {
    MONDAY: 'Monday',
    TUESDAY: 'Tuesday',
    WEDNESDAY: 'Wednesday',
    THURSDAY: 'Thursday',
    FRIDAY: 'Friday',
    SATURDAY: 'Saturday',
    SUNDAY: 'Sunday',
    DAY: 'Day',
    WEEKDAY: 'Weekday',
    WEEKENDDAY: 'Weekend day',
  },
  RECURRENCE_PATTERN: { FIRST: 'First', SECOND: 'Second', THIRD: 'Third', FOURTH: 'Fourth', LAST: 'Last' },
  SHOWN_AS: { BUSY: 'Busy', FREE: 'Free' },
  SALES_STAGE: {
    QUALIFICATION: 'Qualification',
    SITE_SURVEY: 'Site survey',
    PROPOSAL: 'Proposal',
    NEGOTIATION: 'Negotiation',
    // Final stages have the same codes as the final statuses.
    WON: 'Won',
    LOST: 'Lost',
    NO_SALE: 'No sale',
  },
} satisfies Readonly<Record<string, ValueList>>;

/**
 * Must be taken from the constant above, not from the exported record below: that one is typed
 * with plain string keys, so a misspelled list name would no longer be a type error.
 */
export type ListName = keyof typeof valueLists;

/** Lists of values from which attributes can choose. */
export const lists: Readonly<Record<string, ValueList>> = valueLists;

/** Additional attributes of the values in some lists. */
const furtherFacts: Readonly<Record<string, (code: string) => Values>> = {
  // Forms only offer address types with this tag.
  ADDRESS_TYPE: () => ({ Tag: 'DEAL_HAVEN' }),
  // The function used here is a constant declared further down. This works because the call only
  // happens when the records are built, after the module has loaded.
  COUNTRY: (code) => describeTerritory(territories.find((territory) => territory.code === code)),
  // Searches by dialling code, not by country code, since that is the key of this list. Codes have
  // to be unique among these territories: the list would keep the last name for a repeated code,
  // but this search finds the first territory.
  DIALLING_CODE: (code) => describeTerritory(diallingTerritories.find(({ dialling }) => dialling === code)),
};

/**
 * An unknown territory gives an empty object, so spreading the result adds no attributes instead
 * of failing.
 */
const describeTerritory = (territory: Territory | undefined): Values =>
  territory
    ? { TerritoryCode: territory.code, TerritoryShortName: territory.name, PhoneCountryCode: territory.dialling }
    : {};

/** Returns the lists as records of the resource "lookups". */
export function lookupValues() {
  // A text becomes one record, and a group becomes one record for each of its values. For example,
  // OFFICE gives LookupType ADDRESS_TYPE, LookupCode OFFICE, Meaning "Office" and the tag, while
  // PRICE_WON gives Meaning "Price" and ParentCode WON. Lists without further facts yield
  // undefined here, which spreads to nothing. Grouped values don't get further facts.
  const values = Object.entries(lists).flatMap(([LookupType, list]) =>
    Object.entries(list).flatMap(([code, value]) =>
      typeof value === 'string'
        ? { LookupType, LookupCode: code, Meaning: value, ...furtherFacts[LookupType]?.(code) }
        : Object.entries(value).map(([LookupCode, Meaning]) => ({ LookupType, LookupCode, Meaning, ParentCode: code })),
    ),
  );
  // Ids are positions that start at 1: the three account tiers get 1 to 3, and CUSTOMER gets 4.
  // Adding a value in the middle shifts all later ids, so only the list name and the code identify
  // a value durably.
  return values.map((value, index) => ({ LookupId: index + 1, ...value }));
}
