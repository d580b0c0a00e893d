/*
 * Reads company news either from the device or from the service, depending on the source that the
 * caller chooses. Both paths split the query's IDs into a list first. There is no fallback from
 * one source to the other here.
 */
import { Constants } from '../constants/index.ts';
import type { DataSource } from '../data/manager/dataProviderChooser.ts';
import { throwInvalidAnswer } from '../data/remote/writes/answers.ts';
import { isObject } from '../runtime/isObject.ts';
import type { RecordValues } from '../util/values.ts';
import { dayBefore, isNews, LumafactProvider } from './lumafactProvider.ts';
import type { CompanyNewsQuery } from './queries.ts';

const companiesOf = ({ companyId }: CompanyNewsQuery) => String(companyId).split(',').filter(Boolean);

/**
 * Reads the stored news. The device stores the first page for each company, and combines these pages for several
 * companies.
 */
async function readStored(query: CompanyNewsQuery): Promise<RecordValues> {
  const { offset, daysInPast, limit } = query;
  // Only first pages are stored, so there is nothing to return for a later one.
  if (offset) return {};
  const pages = await Promise.all(companiesOf(query).map((id) => LumafactProvider.getInstance().getLumafactLocal(id)));
  // The page of a single company is returned as it was stored, without applying `daysInPast` or
  // `limit`.
  if (pages.length < 2) return pages[0] ?? {};
  const after = daysInPast === undefined ? '' : dayBefore(daysInPast);
  // Dates are compared as text, which works only while their text order is also their order in
  // time. The newest come first.
  const entries = pages
    .flatMap((page) => (Array.isArray(page.entries) ? page.entries.filter(isObject) : []))
    .filter(({ date }) => String(date) >= after)
    .sort((one, other) => String(other.date).localeCompare(String(one.date)));
  // The total counts the entries before `limit` cuts the list.
  return entries.length > 0 ? { total_count: entries.length, entries: entries.slice(0, limit) } : {};
}

/** Rejects if the service hasn't answered. An empty result would replace the stored news. */
export async function readNews(query: CompanyNewsQuery, source: DataSource): Promise<RecordValues> {
  if (source === Constants.DATA_FETCH_SOURCE_LOCAL) return readStored(query);
  const { daysInPast, offset, limit } = query;
  const provider = LumafactProvider.getInstance();
  const answer = await provider.getLumafactDataRemote(companiesOf(query), [], daysInPast, offset, limit);
  return isNews(answer) ? answer : throwInvalidAnswer('it should list news');
}
