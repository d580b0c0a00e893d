import { model, type Runtime } from 'vkcore';
import { currencyName, isAmount } from './jointValues.ts';
import { isEmpty, type Values } from './record.ts';

type FindAssumptions = (typeof model.findAssumptions)['fallback'];

interface Rules {
  /** Matches what users only change or do while a record is open: attributes, lists of items, and server methods. */
  readonly whileOpen: RegExp;
  /** Matches the values and lists that users consider before they close a record. */
  readonly beforeClosing: RegExp;
}

/** By type of record. */
const rules: Readonly<Record<string, Rules | undefined>> = {
  // The customer, the price and the owner of a closed deal are booked.
  opportunities: {
    whileOpen: /^(Revenue|CurrencyCode|ChildRevenue|TargetPartyId|OwnerPartyId)$/,
    beforeClosing: /^(Revenue|CurrencyCode|TargetPartyId|OwnerPartyId|Comments|Note)$/,
  },
  // A converted lead has been copied to a deal, which wouldn't get these changes.
  leads: {
    whileOpen:
      /^(Name|Rank|BudgetAmount|CurrencyCode|Customer.+|PrimaryContact.+|Description|OwnerId|WqjProdAssoc1|convertLeadToOpty|rejectLead)$/,
    beforeClosing: /^(Rank|BudgetAmount|CurrencyCode|CustomerId|Description|ReasonComment|OwnerId|StatusCode|Note)$/,
  },
  tasks: {
    whileOpen: /^(Subject|ActivityDescription|DueDate|AccountId)$/,
    beforeClosing: /^(Subject|ActivityDescription|AccountId|Note)$/,
  },
  appointments: {
    whileOpen:
      /^(Subject|ActivityStartDate|ActivityEndDate|Location|AccountId|ActivityAssignee.AssigneeId|ActivityContact.ContactId)$/,
    beforeClosing: /^(Subject|ActivityStartDate|AccountId)$/,
  },
};

const plannedTypes: readonly string[] = ['tasks', 'appointments'];

/** Methods that close a record. */
const closingMethods: readonly string[] = ['rejectLead'];

const statusName = 'StatusCode';
/** Status codes of tasks, appointments, deals and leads that need more work. */
export const openStatuses: readonly unknown[] = [
  'OPEN',
  'UNQUALIFIED',
  'QUALIFIED',
  'NOT_STARTED',
  'IN_PROGRESS',
  'ON_HOLD',
];
const isOpen: model.Assumption = { name: statusName, isHarmless: (status) => openStatuses.includes(status) };

/** Matches changes that only make no sense if a colleague has canceled the activity, not if they have completed it. */
const unlessCanceled = /^(DueDate|ActivityAssignee.AssigneeId|ActivityContact.ContactId)$/;
const isNotCanceled: model.Assumption = { name: statusName, isHarmless: (status) => status !== 'CANCELED' };

const wordsOf = (text: unknown): readonly string[] =>
  String(text ?? '')
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu) ?? [];

/** Whether one place only tells more exactly where the other one is, such as "Gate B, Killaloe". */
function isSamePlace(one: unknown, other: unknown): boolean {
  const [shorter = [], longer = []] = [wordsOf(one), wordsOf(other)].sort((a, b) => a.length - b.length);
  return shorter.length > 0 && shorter.every((word) => longer.includes(word));
}

/** Compares two moments. Users who have time for an appointment also have time for a shorter one. */
const isNotLater = (one: unknown, other: unknown) => Date.parse(String(one)) <= Date.parse(String(other));

/** Tests for newer values that make no difference to users who have considered the old ones. */
const harmlessTests: Readonly<Record<string, model.Assumption['isHarmless']>> = {
  Location: isSamePlace,
  ActivityEndDate: isNotLater,
};

/** Attributes that users consider before they choose a value. */
const consideredNames: Readonly<Record<string, readonly string[] | undefined>> = {
  ResponseCode: ['ActivityStartDate', 'ActivityEndDate', 'Location'],
  ActivityStartDate: ['Location'],
  Location: ['ActivityStartDate'],
  // The contact of a lead works for its customer.
  CustomerId: ['PrimaryContactId'],
  PrimaryContactId: ['CustomerId'],
  // The new deal copies the amounts and the rank of the lead.
  convertLeadToOpty: ['CustomerId', 'Description', 'ReasonComment', 'OwnerId', 'Note'],
  // A report is about an appointment that has taken place.
  CallReportId: ['ActivityStartDate'],
  InteractionId: ['ActivityStartDate'],
  'ActivityAssignee.DismissFlag': ['ActivityStartDate'],
};

/** Returns the values that users consider before a change, so that they're asked again if a colleague changes these. */
export const findAssumptions: FindAssumptions = (type, path, newValue, oldValue) => {
  const { whileOpen, beforeClosing } = rules[type.resource] ?? {};
  const attributes = [...type.attributes.values()];
  // The key and the name of a related record have the same label.
  const assume = (name: string): model.Assumption => {
    const { label } = type.attributes.get(name) ?? {};
    const isHarmless = harmlessTests[name];
    return {
      name,
      ...(isHarmless && { isHarmless }),
      descriptions: attributes.filter((each) => label && each.label === label).map((each) => each.name),
    };
  };
  const isClosing = closingMethods.includes(path) || (path === statusName && !openStatuses.includes(newValue));
  const names = [...type.attributes.keys(), ...type.children.keys()];
  const considered = names.filter((name) => isClosing && beforeClosing?.test(name));
  // Amounts without a currency mean nothing.
  const isNewCurrency = path === currencyName && !isSame(newValue, oldValue);
  const amounts = isNewCurrency ? attributes.filter((each) => isAmount(each) && each.updatable) : [];
  const isSameLocation = path === 'Location' && isSamePlace(newValue, oldValue);
  const [childName = '', itemName = ''] = path.split('.');
  const itemAttribute = type.children.get(childName)?.attributes.get(itemName);
  return [
    ...(whileOpen?.test(path) ? [unlessCanceled.test(path) ? isNotCanceled : isOpen] : []),
    ...[...considered, ...amounts.map(({ name }) => name)].map(assume),
    ...(isSameLocation ? [] : (consideredNames[path] ?? [])).map(assume),
    ...(itemAttribute && isAmount(itemAttribute) ? [assume(currencyName)] : []),
  ];
};

/** Times that the app sets itself. If two users do the same, the difference doesn't matter. */
const timeStamps: readonly string[] = ['QualifiedDate', 'SubmittedDate'];

/** Statuses that users reach by their work, and the attributes that change with them. */
const achievements: Readonly<Record<string, RegExp | undefined>> = {
  COMPLETE: /^StatusCode$/,
  CONVERTED: /^StatusCode$/,
  WON: /^(StatusCode|SalesStage|WinProb|ReasonWonLostCode|EffectiveDate)$/,
};

/** Matches the links of an appointment to its report. If two users report, both reports are saved anyway. */
const reportLink = /^(CallReport|Interaction)(Id|Name)$/;

const isSame = (one: unknown, other: unknown) => String(one ?? '') === String(other ?? '');

/** Whether the user has moved a deal to a further stage than another user. */
const isFurtherStage = (name: string, values: Values, others: Values, before: Values): boolean =>
  /^(SalesStage|WinProb)$/.test(name) &&
  [values, others].every((each) => !isSame(each.SalesStage, before.SalesStage)) &&
  Number(values.WinProb) > Number(others.WinProb);

/**
 * Whether the values come from an achievement or a later stage, and `others` from a step on the way, not from one back.
 */
const isAhead = (name: string, values: Values, others: Values, before: Values): boolean =>
  openStatuses.includes(others[statusName]) &&
  (achievements[String(values[statusName])]?.test(name) || isFurtherStage(name, values, others, before)) &&
  !(Number(others.WinProb) < Number(before.WinProb));

/** Match the details of a lead's contact that make sense only together. */
const contactParts: readonly RegExp[] = [
  /^PrimaryContact(Formatted)?Phone/,
  /^PrimaryContact(Country|Address\d|City|State|PostalCode)$/,
];

/**
 * Whether the user has changed other details of a lead's contact, but not this one. They're sent together, because
 * another user may have chosen another person.
 */
function isOnlySent(name: string, own: Values, other: Values, before: Values): boolean {
  const isSamePerson = ['PrimaryContactId', 'PrimaryContactPartyName'].every((each) => isSame(own[each], other[each]));
  if (!name.startsWith('PrimaryContact') || !isSamePerson) return false;
  const part = contactParts.find((pattern) => pattern.test(name));
  const names = Object.keys(own).filter((each) => each === name || part?.test(each));
  return names.every((each) => isSame(own[each], before[each]));
}

/** Match the parts of an address that tell where it is, and those that only complete it, such as a gate. */
const placePart = /^(Country|Address(Line)?1|City|State|Province|County)$/;
const placeDetail = /^(Address(Line)?[2-9]|PostalCode)$/;

/** Whether another user has completed an address differently, such as its postal code, at the same place. */
const isOtherDetail = (name: string, own: Values, other: Values, before: Values): boolean =>
  placeDetail.test(name) &&
  isSame(own[name], before[name]) &&
  Object.keys(own).every(
    (each) => !placePart.test(each) || [own, other].every((values) => isSame(values[each], before[each])),
  );

/** Matches what is sent with the status of a deal or lead, even if the user hasn't changed it. */
const stateParts = /^(SalesStage|WinProb|EffectiveDate|ReasonWonLostCode|RetireReasonCode)$/;

/**
 * Whether the value is only sent because of other parts, and another user has changed it without closing the record.
 */
const isOpenPart = (name: string, own: Values, other: Values, before: Values): boolean =>
  stateParts.test(name) && openStatuses.includes(other[statusName]) && isSame(own[name], before[name]);

const findWinner: (typeof model.findWinner)['fallback'] = (name, own, other, before) => {
  if (timeStamps.includes(name) || isAhead(name, own, other, before)) return 'own';
  const isFirstReport = reportLink.test(name) && !isEmpty(other[name]);
  // With products, users can't choose the revenue of a deal.
  const isTotal = name === 'Revenue' && !isEmpty(other.ProductTotal);
  const isOtherKept =
    isFirstReport ||
    isTotal ||
    isAhead(name, other, own, before) ||
    isOnlySent(name, own, other, before) ||
    isOtherDetail(name, own, other, before) ||
    isOpenPart(name, own, other, before);
  return isOtherKept ? 'other' : undefined;
};

/** Returns the statuses in which nobody plans anything for a deal or a lead. */
const findObstacle: (typeof model.findObstacle)['fallback'] = (type, referredType) => {
  const statuses = { opportunities: 'LOST', leads: 'RETIRED,REJECTED' }[referredType];
  return statuses && plannedTypes.includes(type) ? { id: statusName, operator: 'in', value: statuses } : undefined;
};

/** Attributes of activities that refer to a deal or a lead. */
const planKeys: Readonly<Record<string, string | undefined>> = { opportunities: 'OpportunityId', leads: 'LeadId' };

/** Returns searches for the open activities of a deal or lead that the user gives up. */
const findPlans: (typeof model.findPlans)['fallback'] = (row, values, method) => {
  const id = planKeys[row._getResourceName()];
  const isGivenUp = method === 'rejectLead' || ['LOST', 'RETIRED'].includes(String(values[statusName]));
  if (!id || !isGivenUp) return [];
  const conditions = [
    { id, operator: 'equals', value: String(row.getPrimaryKeyValue()) },
    { id: statusName, operator: 'in', value: 'NOT_STARTED,IN_PROGRESS' },
  ] as const;
  return plannedTypes.map((resource) => ({ resource, conditions }));
};

/**
 * Attributes of activities that only tell that they're done or postponed, where their report is, or whether the user
 * takes part.
 */
const progressNames = /^(StatusCode|DueDate|ResponseCode|CallReport.+|Interaction.+|ActivityAssignee(\..+)?)$/;

/** Tells the core when it has to ask users again because a colleague has changed the same record. */
export function describeAssumptions(runtime: Runtime): void {
  runtime.provide(model.findAssumptions, findAssumptions);
  runtime.provide(model.findWinner, findWinner);
  runtime.provide(model.findObstacle, findObstacle);
  runtime.provide(model.findPlans, findPlans);
  runtime.provide(
    model.isPointlessAlone,
    (type, names) => plannedTypes.includes(type) && names.every((name) => progressNames.test(name)),
  );
}
