import type { model } from 'vkcore';
import { say } from '../../i18n/cards.ts';
import type { FieldDefinition } from '../../layout/definition.ts';
import { isCutOff, isEmpty, itemsOf, type Values } from '../record.ts';
import { isAhead, isOverdue } from '../values/activityTimes.ts';
import { formatAmount } from '../values/formatValue.ts';

/** Number about a record, with its label. */
export interface Counter {
  readonly name: string;
  readonly label: string;
  readonly value: string | number;
}

/** Placeholder for a counter that is still loading, so that the content below it doesn't move later. */
export interface PendingCounter {
  readonly name: string;
  readonly isAwaited: true;
}

/** Data from which the counters are computed. */
export interface CounterFacts {
  readonly row: model.Row;
  /** Returns the label of one of the record's child collections. */
  readonly childLabelOf: (childName: string) => string | undefined;
  /** Returns the label of another object type. */
  readonly labelOf: (objectType: string) => string | undefined;
  readonly relatedRowsOf: (objectType: string) => readonly model.Row[] | undefined;
  /** Whether records of this type are still loading. */
  readonly isAwaited: (objectType: string) => boolean;
  /** Whether the server has more records of this type than have arrived. */
  readonly hasMore: (objectType: string) => boolean;
  /** Returns the object type that a field's id refers to. */
  readonly featureOf: (id: string) => string | undefined;
  /** The company's currency. */
  readonly currency: string | undefined;
}

const isSet = (flag: unknown) => flag === true || flag === 'Y' || flag === 'true';
const closedTasks: ReadonlySet<unknown> = new Set(['COMPLETE', 'CANCELED']);

/** Adds "+" to numbers from an incomplete list, since the server has more records. */
const markIfPartial =
  (isPartial: boolean) =>
  (count: number, text: string | number = count) =>
    isPartial && count !== 0 ? `${text}+` : text;

const sumOf = (records: readonly Values[], amountOf: (values: Values) => unknown) =>
  records.reduce((sum, values) => sum + (Number(amountOf(values)) || 0), 0);

const money = (amount: number, currency: unknown) => String(formatAmount(amount, currency));

type Count = (
  records: readonly Values[],
  show: ReturnType<typeof markIfPartial>,
  currency: string | undefined,
) => Counter;

const counts: Readonly<Record<string, Count | undefined>> = {
  tasks: (records, show) => {
    const openTasks = records.filter(({ StatusCode }) => !closedTasks.has(StatusCode));
    const overdue = openTasks.filter((values) => isOverdue(values));
    return {
      name: 'openTasks',
      label: say('labels.OPEN_TASKS', show(openTasks.length)),
      value: say('labels.OVERDUE', show(overdue.length)),
    };
  },
  appointments: (records, show) => ({
    name: 'futureAppointments',
    label: say('labels.FUTURE_APPOINTMENTS'),
    value: show(records.filter((values) => isAhead(values)).length),
  }),
  leads: (records, show) => ({
    name: 'openLeads',
    label: say('labels.OPEN_LEADS', show(records.length)),
    value: say('labels.HOT_LEADS', show(records.filter(({ Rank }) => Rank === 'HOT').length)),
  }),
  salesOrders: (records, show, currency) => {
    const total = sumOf(records, ({ OrderTotal }) => OrderTotal);
    const code = records.findLast(({ OrderTotal }) => !isEmpty(OrderTotal))?.CurrencyCode ?? currency;
    return {
      name: 'quotesCount',
      label: say('labels.OPEN_QUOTES', records.length),
      value: show(total, money(total, code)),
    };
  },
  serviceRequests: (records, show) => ({
    name: 'openServiceRequests',
    label: say('labels.OPEN_SR', show(records.length)),
    value: say('labels.CRITICAL_SR', show(records.filter(({ CriticalFlag }) => isSet(CriticalFlag)).length)),
  }),
};

function countChildren({ childName = '' }: FieldDefinition, facts: CounterFacts): Counter | undefined {
  const label = facts.childLabelOf(childName);
  const { currentValues } = facts.row;
  const value = markIfPartial(isCutOff(currentValues, childName))(itemsOf(currentValues, childName).length);
  return label === undefined ? undefined : { name: `${childName}Count`, label, value };
}

const makePendingCounter = (objectType: string, facts: CounterFacts): PendingCounter | undefined =>
  facts.isAwaited(objectType) ? { name: `${objectType}Count`, isAwaited: true } : undefined;

type OptionalCounter = Counter | PendingCounter | undefined;

function countRelated({ targetEntity, id = '' }: FieldDefinition, facts: CounterFacts): OptionalCounter {
  const objectType = targetEntity ?? facts.featureOf(id);
  if (!objectType) return undefined;
  const records = facts.relatedRowsOf(objectType)?.map(({ currentValues }) => currentValues);
  if (!records) return makePendingCounter(objectType, facts);
  const show = markIfPartial(facts.hasMore(objectType));
  const label = facts.labelOf(objectType) ?? objectType;
  return (
    counts[objectType]?.(records, show, facts.currency) ?? {
      name: `${objectType}Count`,
      label,
      value: show(records.length),
    }
  );
}

/**
 * Counts the open deals and their value. Prefers the totals from the search service over the deals that have arrived.
 */
function countDeals({ restResourceName }: FieldDefinition, facts: CounterFacts): OptionalCounter {
  if (restResourceName !== 'opportunities') return undefined;
  const name = 'opportunityCount';
  const rows = facts.relatedRowsOf('opportunities');
  const openDeals = (rows ?? [])
    .map(({ currentValues }) => currentValues)
    .filter(({ CrmConversionRate, LookupCategory }) => !isEmpty(CrmConversionRate) && LookupCategory === 'OPEN');
  const currency = openDeals.at(-1)?.CrmCurrencyCode ?? facts.currency;
  const searchTotals = facts.row.elasticValues;
  if (searchTotals && 'NumberOfOpenOpportunities' in searchTotals && 'SumOfOpenOpportunitiesRevenue' in searchTotals) {
    const label = say('labels.OPEN_OPPORTUNITIES', searchTotals.NumberOfOpenOpportunities || 0);
    return { name, label, value: money(Number(searchTotals.SumOfOpenOpportunitiesRevenue) || 0, currency) };
  }
  if (!rows) return makePendingCounter(restResourceName, facts);
  const show = markIfPartial(facts.hasMore('opportunities'));
  const revenue = sumOf(openDeals, (values) => Number(values.Revenue) * Number(values.CrmConversionRate));
  return {
    name,
    label: say('labels.OPEN_OPPORTUNITIES', show(openDeals.length)),
    value: show(revenue, money(revenue, currency)),
  };
}

/** Counting functions by the layout's `aggregationType`. */
const countersByType: Readonly<Record<string, typeof countRelated | undefined>> = {
  child: countChildren,
  related: countRelated,
  elastic: countDeals,
};

/** Returns the counters at the head of a record's page, in the layout's order. Leaves out those without data. */
export const countAll = (
  fields: readonly FieldDefinition[],
  facts: CounterFacts,
): readonly (Counter | PendingCounter)[] =>
  fields.flatMap((field) => countersByType[field.aggregationType ?? '']?.(field, facts) ?? []);
