import { type model, util } from 'vkcore';
import type { EditParameters } from '../../shell/stateParameters.ts';
import { isEmpty, isValues, itemsOf, type Values } from '../../templates/record.ts';

/**
 * Fields of existing records that suggestions can't change. Suggestions can't change existing records of other types at
 * all.
 */
const protectedFields: Readonly<Record<string, readonly string[] | undefined>> = {
  contacts: ['PartyId', 'ContactName'],
  opportunities: ['OptyId', 'Name'],
  leads: ['LeadId', 'Name'],
};

/**
 * Child collections of existing records, to which the suggested item is added. New records get the whole collection.
 */
const collectionNames: readonly string[] = ['OpportunityContact', 'WqjLeadTcMembers1'];

/**
 * Removes the main contact from the suggested participants, since the server adds the one that the user finally chooses.
 */
function withoutMainContact(suggested: Values, name: string): unknown {
  const { [name]: value, PrimaryContactId } = suggested;
  if (name !== 'ActivityContact' || !isValues(value)) return value;
  const items = itemsOf(suggested, name).filter(({ ContactId }) => !util.isSameKey(ContactId, PrimaryContactId));
  return { ...value, items, count: items.length };
}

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
  const isProtected = (name: string) => protectedFields[objectName]?.includes(name) ?? true;
  const isExisting = navigationType === 'primaryKey';
  for (const [name, value] of Object.entries(suggestionPayload)) {
    if (isEmpty(value) || (isExisting && isProtected(name))) continue;
    if (!isExisting || !collectionNames.includes(name)) {
      row.put(name, withoutMainContact(suggestionPayload, name));
      continue;
    }
    const [item] = itemsOf(suggestionPayload, name);
    if (item) row.insertChildRow(name, { ...item });
  }
}
