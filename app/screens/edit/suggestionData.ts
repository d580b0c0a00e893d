import type { model } from 'vkcore';
import type { EditParameters } from '../../navigation/stateParameters.ts';
import { isEmpty, itemsOf } from '../../templates/record.ts';

/** Fields of existing records that suggestions can't change. Records of other types don't change at all. */
const ownFields: Readonly<Record<string, readonly string[] | undefined>> = {
  contacts: ['PartyId', 'ContactName'],
  opportunities: ['OptyId', 'Name'],
  leads: ['LeadId', 'Name'],
};

const joinedByItem: readonly string[] = ['OpportunityContact', 'WqjLeadTcMembers1'];

/** Fills in the suggested values if the user is following a suggestion. */
export function applySuggestion(
  row: model.Row,
  {
    objectName,
    navigationType,
    contextParams,
  }: Pick<EditParameters, 'objectName' | 'navigationType' | 'contextParams'>,
): void {
  const { fromSalesSuggestions, suggestionPayload = {} } = contextParams ?? {};
  if (!fromSalesSuggestions) return;
  const isKept = (name: string) => ownFields[objectName]?.includes(name) ?? true;
  const isExisting = navigationType === 'primaryKey';
  for (const [name, value] of Object.entries(suggestionPayload)) {
    if (isEmpty(value) || (isExisting && isKept(name))) continue;
    if (!isExisting || !joinedByItem.includes(name)) {
      row.put(name, value);
      continue;
    }
    const [item] = itemsOf(suggestionPayload, name);
    if (item) row.insertChildRow(name, { ...item });
  }
}
