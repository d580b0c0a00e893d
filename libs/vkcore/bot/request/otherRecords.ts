import type { Row } from '../../model/row.ts';
import { Mentions } from '../context/mentions.ts';
import { BotQueryParam, type BotQueryRequest } from '../contract/botQueryRequest.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { BotRestRequest } from '../contract/botRestRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import { saysOther } from '../language/pronouns.ts';
import { createRemark } from './notUnderstood.ts';
import { getSelectedRow } from './references.ts';

/** Whether the user asks for more than the selected record, as in "what else", "other tasks" and "the rest". */
export const asksForOthers = ({ resourceOriginalString = '', values }: BotQueryRequest): boolean =>
  [resourceOriginalString, ...textsOf(values, BotEntity.STOPWORDS_ENTITY)].some(saysOther);

/** Returns the key for the next pages of a list without this record. Their offsets don't count it. */
function leaveOutOfPages(pageKey: string | undefined, row: Row): string | undefined {
  const pages = pageKey && BotRestRequest.fromJSON(pageKey);
  const { primaryKey } = row.getDefinition().getTypeDefinition();
  if (!pages || !primaryKey) return pageKey;
  const isOther = new BotQueryParam(primaryKey, 'notequals', row.getPrimaryKeyValue());
  return JSON.stringify({ ...pages, dynamicParams: [...(pages.dynamicParams ?? []), isOther] });
}

/** Leaves the selected record out of the others. Returns an answer if it's the only one. */
export function leaveOutSelected(request: BotQueryRequest, found: BotQueryResult): BotQueryResult | undefined {
  // After a deal and a reminder, "what other deals do they have" leaves out this deal.
  const records = getSelectedRow() ? Mentions.getInstance().records : [];
  const selected = records.find((row) => row._getResourceName() === found.resource);
  const page = found.getRows();
  const others = page?.rows.filter((row) => row.getUniqueKey() !== selected?.getUniqueKey()) ?? [];
  if (!page || !selected || others.length === page.rows.length || !asksForOthers(request)) return undefined;
  Object.assign(page, { rows: others, totalResults: page.totalResults && page.totalResults - 1 });
  found.paginationKey = leaveOutOfPages(found.paginationKey, selected);
  return others.length === 0 ? Object.assign(createRemark('no_others'), { resource: found.resource }) : undefined;
}
