import { MetadataProvider } from '../../../definition/metadataProvider.ts';
import { orElse } from '../../../log/attempts.ts';
import type { Row } from '../../../model/row.ts';
import { BotQueryParam } from '../../contract/botQueryRequest.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { getImpliedParams } from '../../language/params.ts';
import { hasWordStart } from '../../language/phrases.ts';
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
 * Links a new activity to the deal or lead in "it's for the cold room deal". Only those of its customer are possible,
 * if it has one. Returns false for other replies, and if none or several have the name.
 */
export async function linkRecord(row: Row, { query }: IBotResponse): Promise<boolean> {
  const [, words = '', spokenType = ''] = linkPattern.exec(query.trim()) ?? [];
  if (!words || !newActivityTypes.includes(row._getResourceName())) return false;
  const type = /lead/i.test(spokenType) ? 'leads' : 'opportunities';
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const reference = references.get(type);
  if (!reference) return false;
  const account = row.get(references.get('accounts')?.sourceKey ?? '');
  const found = await orElse('Failed to find the deal of a new activity: ', [], async () => {
    const owner = (await MetadataProvider.getInstance()).findType(type)?.getReferences().get('accounts')?.sourceKey;
    const spoken = account && owner ? [new BotQueryParam(owner, 'equals', account)] : [];
    const params = [...spoken, ...(await getImpliedParams(type, spoken, 'list'))];
    const { rows } = await search({ resource: type, words, params });
    return rows.filter((each) => words.split(/\s+/).every((word) => hasWordStart(textOf(each), word)));
  });
  const [record, ...others] = found;
  if (!record || others.length > 0) return false;
  if (hasCustomer(row)) copyIdAndNameFields(record, reference.targetKey, row, reference.sourceKey);
  else await applyRecord(row, record, type);
  return true;
}
