import type { model } from 'vkcore';
import { getTranslatedText } from './texts.ts';

/** Attributes that contain the customer's name, depending on the object type. */
const customerNames = ['AccountName', 'TargetPartyName', 'CustomerPartyName'];

/** Names a record and its customer, as in "Opportunity: Heat recovery, Bandon Distillery." */
export function describeRecord(row: model.Row | undefined): readonly string[] {
  if (!row) return [];
  const customer = customerNames.map((name) => row.get(name)).find(Boolean);
  // The server puts together the whole name of a new contact.
  const ownName = [row.get('PersonFirstName'), row.get('PersonLastName')].filter(Boolean).join(' ');
  const NAME = [row.getPrimaryDisplayAttributeName() || ownName, customer].filter(Boolean).join(', ');
  const OBJ_TYPE = row.getDefinition().getTypeDefinition().labelSingular;
  return NAME ? [getTranslatedText('VK_RECORD_NAMED', { OBJ_TYPE, NAME })] : [];
}
