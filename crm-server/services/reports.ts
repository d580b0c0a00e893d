/*
 * Serves a catalog of reports and runs them on the current records. The app first logs on to get a
 * token, and must send it as `sessionId` with each later request, which `bodyInSession` checks.
 * `run` finds the report, filters the records of its resource, and lets `rowsOf` group them into
 * rows. Nothing is stored between requests, because the token is computed again from the user's
 * name.
 */
import { createHash } from 'node:crypto';
import { toCompanyCurrency } from 'definition';
import { memberOf } from '../memberOf.ts';
import { valuesOf } from '../present.ts';
import { type CrmRequest, isJsonObject, type Json, type JsonObject, Refusal, type Route } from '../route.ts';
import type { ReportSeed, State } from '../state.ts';
import { userOf } from './signedInUser.ts';

const root = '/reportApi';

/**
 * Returns the token of a session. It doesn't have to be secret, since every request also needs the user's credentials.
 */
const tokenOf = (request: CrmRequest) => createHash('sha256').update(userOf(request).name).digest('hex');

function bodyInSession(request: CrmRequest): JsonObject {
  const body = valuesOf(request);
  if (body.sessionId !== tokenOf(request)) throw new Refusal(403, 'The session has ended');
  return body;
}

/**
 * Returns the folders and reports directly in a folder. With a mask such as "*stage", returns only those whose names
 * end with "stage".
 */
function listFolder({ path, mask }: JsonObject, { reports }: State): readonly JsonObject[] {
  // Exactly one slash ends the prefix, so the folder "/Sales" doesn't match a report in "/Sales2".
  const folder = `${String(path).replace(/\/$/, '')}/`;
  const ending = String(mask ?? '').replace(/^\*/, '');
  const items = reports
    .filter((report) => report.path.startsWith(folder))
    .map((report) => {
      // For the folder "/Sales", the path "/Sales/Pipeline/By stage" gives the caption "Pipeline"
      // and one part below it, so it is a folder. "/Sales/Wins" has nothing below and is a report.
      const [caption = '', ...below] = report.path.slice(folder.length).split('/');
      return [caption, { path: folder + caption, caption, type: below.length > 0 ? 'Folder' : 'Report' }] as const;
    });
  // The map keeps one entry for each caption, so a folder with several reports is listed once.
  return [...new Map(items).values()].filter(({ caption }) => caption.endsWith(ending));
}

const xmlEntities: Readonly<Record<string, string>> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' };

/** Reads the only kind of expression that the app sends: a column equals a text. */
function parseFilter(expression: Json): readonly [attribute: string, value: string] {
  const [, attribute, text] =
    /"([^"]+)"<\/wykx:expr><wykx:expr xsi:type="xsd:string">([^<]*)</.exec(String(expression)) ?? [];
  if (!attribute || text === undefined) throw new Refusal(400, 'The filter must compare a column with a text');
  // All entities are replaced in a single pass, so "&amp;lt;" becomes "&lt;" and isn't decoded a
  // second time.
  return [attribute, text.replace(/&(amp|lt|gt);/g, (name) => xmlEntities[name] ?? name)];
}

/**
 * Returns one row for each combination of values in the columns without a metric, in the order of their `meanings`. All
 * cells are texts.
 */
function rowsOf({ columns }: ReportSeed, records: readonly JsonObject[]): readonly JsonObject[] {
  const groupingColumns = columns.filter(({ metric }) => !metric);
  const groups = new Map<string, JsonObject[]>();
  for (const record of records) {
    // Serializing the values as an array keeps them apart, so "a", "bc" and "ab", "c" form
    // different groups.
    const name = JSON.stringify(groupingColumns.map(({ attribute }) => record[attribute]));
    // `push` returns the new length, which is at least 1. The condition is therefore true only if
    // the group doesn't exist yet.
    if (!groups.get(name)?.push(record)) groups.set(name, [record]);
  }
  // The members of a group agree in these columns, so the first record stands for all. Values
  // without a meaning get -1 and come first.
  const sortKeysOf = ([record]: readonly JsonObject[]) =>
    groupingColumns.map(({ attribute, meanings = {} }) => Object.keys(meanings).indexOf(String(record?.[attribute])));
  const compare = (one: readonly JsonObject[], other: readonly JsonObject[]) => {
    const otherKeys = sortKeysOf(other);
    // The first column that differs decides: keys 1, 0 come before 1, 2, because the difference 0
    // is passed over and -2 is kept.
    return sortKeysOf(one).reduce((order, key, index) => order || key - (otherKeys[index] ?? 0), 0);
  };
  return [...groups.values()].sort(compare).map((members) => {
    const cells = columns.map(({ attribute, metric, meanings = {} }) => {
      if (metric === 'count') return members.length;
      // Amounts are converted one by one before adding, since the records of a group can have
      // different currencies.
      if (metric === 'sum')
        return members.reduce((sum, record) => sum + toCompanyCurrency(record[attribute], record.CurrencyCode), 0);
      const value = String(members[0]?.[attribute] ?? '');
      return memberOf(meanings, value) ?? value;
    });
    return Object.fromEntries(cells.map((cell, index) => [`Column${index}`, String(cell)]));
  });
}

function run({ report: reportReference, reportParams }: JsonObject, state: State): JsonObject {
  const report = state.reports.find(({ path }) => isJsonObject(reportReference) && path === reportReference.reportPath);
  if (!report) throw new Refusal(404, 'There is no such report');
  const filters = isJsonObject(reportParams) ? reportParams.filterExpressions : undefined;
  // The report's own required values and the app's filters have the same form, pairs of attribute
  // and text, and a record must meet all of them. Without any, every record counts.
  const conditions = [
    ...Object.entries(report.requiredValues ?? {}),
    ...(Array.isArray(filters) ? filters.map(parseFilter) : []),
  ];
  const records = (state.resources.get(report.resource)?.all ?? []).filter((record) =>
    conditions.every(([attribute, value]) => String(record[attribute]) === value),
  );
  // These names must match the `Column0`, `Column1` and so on in `rowsOf`, because they link each
  // cell to its heading. Both follow the order of `report.columns`.
  const columns = report.columns.map(({ attribute, heading }, index) => ({
    name: `Column${index}`,
    'wyk-sql:columnID': `c${index}`,
    'wyk-sql:columnHeading': heading,
    'wyk-sql:sqlFormula': `"Sales"."${report.table}"."${attribute}"`,
  }));
  return { Rows: rowsOf(report, records), metadata: Object.fromEntries(columns.map((each) => [each.name, each])) };
}

/** The report service: its catalog, and reports about the current records. */
export const reports: readonly Route[] = [
  {
    method: 'GET',
    path: `${root}/wykSession/logon`,
    answer: (request) => ({ status: 200, body: { token: tokenOf(request) } }),
  },
  {
    method: 'POST',
    path: `${root}/webcatalog/getitems`,
    answer: (request, state) => ({ status: 200, body: { Rows: listFolder(bodyInSession(request), state) } }),
  },
  {
    method: 'POST',
    path: `${root}/xmlquery`,
    answer: (request, state) => ({ status: 200, body: run(bodyInSession(request), state) }),
  },
];
