/*
 * Turns entries from a news service into flat items, and these into cards made from a template.
 * Both populate functions take the same path: entries are filtered and shaped, then each item
 * fills a new card. One appends its cards to a given list, while the other replaces the cards of a
 * section and updates its count. Missing data gives no cards.
 */
import { batch, type ObservableArray, observableArray } from 'kxs/kxobservable';
import { model } from 'vkcore';
import type { CompanyNewsSection } from '../layout/layoutTemplate.ts';
import { FormattingService } from '../shell/formatting/formattingService.ts';
import { isEmpty, isValues, type Values } from './record.ts';
import { fillItem, type ItemTemplate, makeItem, type TemplateItem } from './templateItem.ts';
import { noLists } from './values/listsOfValues.ts';
import { write } from './values/liveValue.ts';

/** News about a company, from an outside service. */
export interface NewsItem {
  readonly signalId: unknown;
  readonly object_type: string;
  readonly title: unknown;
  readonly url: unknown;
  readonly source: unknown;
  /**
   * At least 0, and also 0 if the entry has no date in text form.
   */
  readonly daysAgo: number;
  /** Only set in lists with news about several companies. */
  readonly accountRow?: model.Row;
  readonly AccountScoringTier?: unknown;
  readonly AccountScore?: unknown;
  readonly OrganizationName?: unknown;
}

const accountFacts = ['AccountScoringTier', 'AccountScore', 'OrganizationName'] as const;

function describeAccount(row: unknown): Partial<NewsItem> {
  if (!(row instanceof model.Row)) return {};
  // Empty facts are left out entirely, so the item has no key for them rather than an empty value.
  const filledFacts = accountFacts.flatMap((name) => (isEmpty(row.get(name)) ? [] : [[name, row.get(name)]]));
  return { accountRow: row, ...Object.fromEntries(filledFacts) };
}

function readEntry(entry: Values): readonly NewsItem[] {
  // Only the first source counts: an entry whose first source isn't news is dropped, even if a
  // later one is.
  const [source]: readonly unknown[] = Array.isArray(entry.sources) ? entry.sources : [];
  if (!isValues(source) || source.object_type !== 'news') return [];
  const service = FormattingService.getInstance();
  // The list has one item, or none above, so that flatMap can filter and convert in one pass. The
  // entry's own title and url win over the source's, which step in only for null or undefined.
  return [
    {
      signalId: source.id,
      object_type: service.toCamelCase(source.object_type),
      title: entry.title ?? source.title,
      url: entry.url ?? source.url,
      source: source.source,
      // News from a time zone where it is already tomorrow counts as today's.
      daysAgo: typeof entry.date === 'string' ? Math.max(0, service.getNumberOfDays(entry.date)) : 0,
      ...describeAccount(entry.accountRow),
    },
  ];
}

/** Returns only the news from the service's data about a company. */
export const shapeLumafactData = (data: { readonly entries?: readonly Values[] } | undefined): readonly NewsItem[] =>
  (data?.entries ?? []).flatMap(readEntry);

const makeCard = (template: ItemTemplate, news: NewsItem): TemplateItem => {
  const card = makeItem(template);
  fillItem(card, { objectType: 'lumafact', values: { ...news }, lovs: noLists });
  return card;
};

/** Appends news to a list. */
export function populateLumafactIntoListTemplate(
  data: { readonly entries?: readonly Values[] } | undefined,
  template: ItemTemplate,
  items: ObservableArray<TemplateItem>,
): void {
  batch(() => items.push(...shapeLumafactData(data).map((news) => makeCard(template, news))));
}

/** Shows news on the page of the company's record. */
export function populateLumafactTemplate(
  data: { readonly entries?: readonly Values[] } | undefined,
  section: CompanyNewsSection,
): void {
  const cards = shapeLumafactData(data).map((news) => makeCard(section, news));
  // An existing array is kept and only its contents are replaced, so a second call doesn't add the
  // same cards again.
  section.items ??= observableArray<unknown>();
  section.items.value = cards;
  section.lumafact.count = write(section.lumafact.count, cards.length);
}
