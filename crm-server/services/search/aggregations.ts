/*
 * Groups found records into buckets and calculates figures about them. Control starts in
 * `aggregate`, which passes each named request to `aggregateOne`; that runs a grouping or falls
 * back to `measure`. A grouping only proposes buckets: their members are then selected by running
 * the bucket's `q` through `parseCriterion`, so counts follow the criterion and not the grouping's
 * own tally. `metrics` go back through `aggregate` with the bucket's members, which lets
 * aggregations nest.
 */
import { memberOf } from '../../memberOf.ts';
import { isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import { parseCriterion } from './criteria.ts';
import type { Entity } from './entity.ts';
import { objectsOf, toMoment, toNumber } from './values.ts';

/** A group of records: its name, and the criterion that finds them. */
interface Bucket {
  readonly key: Json;
  readonly localizedKey?: string;
  /**
   * Selects the bucket's members and is also returned to the caller, so a change to it alters both
   * the counts and the criterion that callers receive.
   */
  readonly q: JsonObject;
}

type Grouping = (options: JsonObject, records: readonly JsonObject[], entity: Entity) => readonly Bucket[];

const withoutValue = (attribute: Json): Bucket => ({
  key: '_missing',
  localizedKey: 'None',
  q: { attribute, op: '$npr' },
});

/** Groups records by value, the most frequent first. With `missing`, the records without a value come last. */
const byTerms: Grouping = ({ attribute = '', maxNumberOfBuckets = 10, missing }, records, entity) => {
  const field = entity.field(attribute);
  const counts = new Map<Json, number>();
  // A record with several values adds to several groups, and one without a value adds to none.
  // Stages A, B and B give A 1 and B 2, so B comes first.
  for (const value of records.flatMap(field.valuesOf)) counts.set(value, (counts.get(value) ?? 0) + 1);
  const buckets = [...counts]
    .sort(([, one], [, other]) => other - one)
    .slice(0, Number(maxNumberOfBuckets))
    .map(([key]) => ({
      key,
      localizedKey: memberOf(field.meanings ?? {}, String(key)) ?? String(key),
      q: { attribute, op: '$eq', value: key },
    }));
  // This bucket is added after the cut to `maxNumberOfBuckets`, so the answer can contain one more
  // than that.
  const hasGaps = missing === true && records.some((record) => field.valuesOf(record).length === 0);
  return hasGaps ? [...buckets, withoutValue(attribute)] : buckets;
};

/**
 * The start belongs to the range and the end doesn't, so adjoining ranges share no value: an
 * amount of 20 falls in the range from 20, not in the one up to 20.
 */
function toRange(attribute: Json, { key = '', from = null, to = null }: JsonObject): Bucket {
  if (from === null) return { key, q: { attribute, op: '$lt', value: to } };
  if (to === null) return { key, q: { attribute, op: '$ge', value: from } };
  return { key, q: { attribute, op: '$wi', value1: from, value2: to } };
}

/** Each function returns the start of the period that contains `day`, moved by `later` periods. */
const periods: Readonly<Record<string, (day: Date, later: number) => Date>> = {
  day: (day, later) => new Date(day.getFullYear(), day.getMonth(), day.getDate() + later),
  // Weeks start on Monday. `getDay()` counts from Sunday as 0, so the remainder is the number of
  // days since Monday: 2 for a Wednesday (3), and 6 for a Sunday.
  week: (day, later) =>
    new Date(day.getFullYear(), day.getMonth(), day.getDate() - ((day.getDay() + 6) % 7) + 7 * later),
  month: (day, later) => new Date(day.getFullYear(), day.getMonth() + later),
  // May is month 4, and 4 - 4 % 3 is 3, which is April. `Date` carries months past December into
  // the next year.
  quarter: (day, later) => new Date(day.getFullYear(), day.getMonth() - (day.getMonth() % 3) + 3 * later),
  year: (day, later) => new Date(day.getFullYear() + later, 0),
};

const byPeriods: Grouping = ({ attribute = '', frequency }, records, entity) => {
  const startOf = memberOf(periods, String(frequency).toLowerCase());
  if (!startOf) throw new Refusal(400, `There is no frequency ${JSON.stringify(frequency)}`);
  const field = entity.field(attribute);
  const days = records.flatMap((record) => field.valuesOf(record)).map((value) => new Date(toMoment(String(value))));
  // Keyed by the start of the period, so days of the same period collapse into one entry: 31
  // January, 1 February and 28 February give two months. Periods without records get no bucket.
  const ends = new Map(days.map((day) => [startOf(day, 0).toISOString(), startOf(day, 1).toISOString()]));
  return [...ends].sort().map(([from, to]) => toRange(attribute, { key: from, from, to }));
};

const groupings: Readonly<Record<string, Grouping>> = {
  terms: byTerms,
  date_histogram: byPeriods,
  range: ({ attribute = '', ranges }) => objectsOf(ranges).map((range) => toRange(attribute, range)),
  missing: ({ attribute = '' }) => [withoutValue(attribute)],
};

/** Returns one figure, or all of them for "stats". Amounts of money are in the company's currency. */
function measure({ attribute, metric }: JsonObject, records: readonly JsonObject[], entity: Entity): Json {
  const field = entity.field(attribute);
  const numbers = records.flatMap((record) => field.valuesOf(record).map((value) => toNumber(value, field, record)));
  // Sorted as numbers, because the smallest and largest are read from the two ends below.
  numbers.sort((one, other) => one - other);
  const count = numbers.length;
  const sum = numbers.reduce((total, each) => total + each, 0);
  // Without numbers, the count and sum are 0 and the others null, which avoids a division by zero.
  // The amounts 10, 20 and 30 give a sum of 60 and an average of 20.
  const stats = { count, sum, min: numbers[0] ?? null, max: numbers.at(-1) ?? null, avg: count ? sum / count : null };
  const figure = memberOf<Json>({ ...stats, stats }, String(metric).toLowerCase());
  if (figure === undefined) throw new Refusal(400, `There is no metric ${JSON.stringify(metric)}`);
  return figure;
}

function aggregateOne(aggregation: JsonObject, records: readonly JsonObject[], entity: Entity): Json {
  // The first kind in the order of `groupings` whose options are an object decides, and further
  // kinds in the same aggregation are ignored.
  for (const [kind, group] of Object.entries(groupings)) {
    const options = aggregation[kind];
    if (!isJsonObject(options)) continue;
    const buckets = group(options, records, entity).map((bucket) => {
      const members = records.filter(parseCriterion(bucket.q, entity));
      return { ...bucket, count: members.length, ...aggregate(aggregation.metrics, members, entity) };
    });
    return { buckets };
  }
  return measure(aggregation, records, entity);
}

/**
 * Returns each requested aggregation by its name: buckets with their counts and `metrics`, or one figure for all
 * records.
 */
export function aggregate(aggregations: Json | undefined, records: readonly JsonObject[], entity: Entity): JsonObject {
  return Object.fromEntries(
    Object.entries(isJsonObject(aggregations) ? aggregations : {}).map(([name, aggregation]) => {
      if (!isJsonObject(aggregation)) throw new Refusal(400, `The aggregation "${name}" must be an object`);
      return [name, aggregateOne(aggregation, records, entity)];
    }),
  );
}
