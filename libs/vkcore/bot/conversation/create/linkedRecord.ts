import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { orElse } from '../../../log/attempts.ts';
import type { Row } from '../../../model/row.ts';
import { BotQueryParam } from '../../contract/botQueryRequest.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { getImpliedParams } from '../../language/params.ts';
import { hasWordStart, isSameName } from '../../language/phrases.ts';
import { applyRecord, copyIdAndNameFields } from '../../request/applyContext.ts';
import { newActivityTypes } from '../../request/guess.ts';
import { search } from '../../request/queries.ts';
import { textOf } from '../../request/rows.ts';
import { hasCustomer } from './ignoredValues.ts';

const linkPattern =
  /^(?:(?:and|oh|also|no|sorry|actually)[\s,]+)*(?:(?:it|that|this)(?:['’]?s| is) |(?:link|put|add|file|attach|tie) (?:it|that|this) )?(?:for|about|on|to|under|against|with|part of) (?:the|my|our|their) (\p{L}[^,?]*?) (deal|opportunity|lead)[\s.!]*$/iu;

/** Whether a reply such as "link it to the cold room deal" names a deal or lead for a new record. */
export const namesLinkedRecord = (query: string): boolean => linkPattern.test(query.trim());

/**
 * Returns the deals or leads that "it's for the cold room deal" can mean for a new activity: those of its customer, or
 * all if the customer has none.
 */
async function findLinkedRecords(row: Row, query: string) {
  const [, spokenWords = '', spokenType = ''] = linkPattern.exec(query.trim()) ?? [];
  const words = spokenWords.replaceAll(',', '');
  const type = /lead/i.test(spokenType) ? 'leads' : 'opportunities';
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const reference = references.get(type);
  if (!words || !reference || !newActivityTypes.includes(row._getResourceName())) return undefined;
  const account = row.get(references.get('accounts')?.sourceKey ?? '');
  const owner = (await MetadataProvider.getInstance()).findType(type)?.getReferences().get('accounts')?.sourceKey;
  const find = (spoken: readonly BotQueryParam[]) =>
    orElse('Failed to find the deal of a new activity: ', [], async () => {
      const params = [...spoken, ...(await getImpliedParams(type, spoken, 'list'))];
      const { rows } = await search({ resource: type, words, params });
      return rows.filter((each) => words.split(/\s+/).every((word) => hasWordStart(textOf(each), word)));
    });
  const own = account && owner ? await find([new BotQueryParam(owner, 'equals', account)]) : [];
  const found = own.length > 0 ? own : await find([]);
  const named = found.filter((each) => isSameName(each.getPrimaryDisplayAttributeName().replaceAll(',', ''), words));
  const isClear = found.length === 1 && (own.length > 0 || !account || named.length > 0);
  return { type, reference, found, record: isClear ? found[0] : named.length === 1 ? named[0] : undefined };
}

/** Returns the names of the deals or leads from which the user has to choose. Empty if there are none. */
export async function findLinkChoices(row: Row, query: string): Promise<readonly string[]> {
  const { found = [] } = (await findLinkedRecords(row, query)) ?? {};
  return found.map((each) => each.getPrimaryDisplayAttributeName());
}

/**
 * Links a new activity to the deal or lead in "it's for the cold room deal". Returns false for other replies, and if
 * it's unclear which one the user means.
 */
export async function linkRecord(row: Row, { query }: IBotResponse): Promise<boolean> {
  const { record, reference, type = '' } = (await findLinkedRecords(row, query)) ?? {};
  if (!record || !reference) return false;
  if (hasCustomer(row)) copyIdAndNameFields(record, reference.targetKey, row, reference.sourceKey);
  else await applyRecord(row, record, type);
  return true;
}
