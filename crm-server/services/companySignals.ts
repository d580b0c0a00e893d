/*
 * Answers queries for news with one page of entries in the format of the signal service. The
 * stored signals are filtered by company, tag and date, then sorted, cut to the page and only at
 * the end converted.
 */
import type { JsonObject, Route } from '../route.ts';

/**
 * Missing attributes become null, because JSON would leave out undefined ones.
 */
const toEntry = ({ SignalId = null, CompanyId = null, CompanyName = null, ...signal }: JsonObject): JsonObject => {
  const { Date: date = null, Tag = null, Title: title = null, Source: source = null, Url: url = null } = signal;
  return {
    date,
    title,
    url,
    tags: [Tag],
    company: { id: CompanyId, name: CompanyName },
    sources: [{ id: SignalId, object_type: 'news', source, title, url }],
  };
};

/** News about companies. Accounts refer to them by their `LumafactCompanyId`. */
export const companySignals: readonly Route[] = [
  {
    method: 'GET',
    path: '/companySignalApi/signals',
    answer({ query }, { resources }) {
      // Without companies nothing matches, but without tags every tag does.
      const [companies, tags] = [query.get('companies')?.split(',') ?? [], query.get('tags')?.split(',')];
      const signals = (resources.get('companySignals')?.all ?? [])
        .filter(({ CompanyId, Tag }) => companies.includes(String(CompanyId)) && (tags?.includes(String(Tag)) ?? true))
        .filter((signal) => String(signal.Date) >= (query.get('after') ?? ''))
        .sort((one, other) => String(one.Date).localeCompare(String(other.Date)));
      // The newest come first unless the client asks otherwise. The filters have made a new array,
      // so reversing it leaves the stored order alone.
      if (query.get('sort_direction') !== 'asc') signals.reverse();
      // A missing offset counts as 0. With 120 matches, offset 100 and no limit, the page has 20
      // entries and the total stays 120.
      const page = signals.slice(Number(query.get('offset'))).slice(0, Number(query.get('limit') ?? 50));
      return { status: 200, body: { total_count: signals.length, entries: page.map(toEntry) } };
    },
  },
];
