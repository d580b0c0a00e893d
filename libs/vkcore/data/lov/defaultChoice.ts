/*
 * Finds the value to preselect in a field with a list: an item that the server marked as default,
 * then the user's default business unit, then the defaults of the attribute.
 */
import { UserSettingsProvider } from '../../definition/user/userSettingsProvider.ts';
import type { Attribute } from '../../model/attribute.ts';
import type { RecordValues } from '../../util/values.ts';
import { getSourceName } from './listItems.ts';

/** Whether a field contains the record's business unit. */
export const isBUOrgid = (name: string): boolean => /^(bu|businessunit)(org)?id$/i.test(name);

async function getDefaultBusinessUnit(): Promise<string | undefined> {
  const settings = UserSettingsProvider.getInstance();
  const hasSeveral = (await settings.getProfileOption('QZ_ENABLE_MULTIPLE_BU_CRM')) === 'Y';
  return hasSeveral ? settings.getProfileOption('QZ_DEFAULT_BU_CRM') : undefined;
}

/** Returns the value that a field has until the user chooses one. */
export async function findDefaultChoice(
  attribute: Attribute | undefined,
  items: readonly RecordValues[] | undefined,
): Promise<unknown> {
  const source = getSourceName(attribute?.lov);
  // An empty list isn't the same as a missing one: it has no marked item, but the later defaults
  // still apply.
  if (!attribute || !items || source === undefined) return undefined;
  const isBusinessUnit = isBUOrgid(attribute.name);
  const isSalesMethod = attribute.name === 'SalesMethodId';
  if (isBusinessUnit || isSalesMethod) {
    const flag = isBusinessUnit ? 'DefaultBUFlag' : 'DefaultSalesMethodFlag';
    // The flag can be a boolean or a text. If several items are marked, the last one wins.
    const markedItem = items.findLast((item) => String(item[flag]) === 'true');
    if (markedItem) return markedItem[source];
  }
  const unit = isBusinessUnit ? await getDefaultBusinessUnit() : undefined;
  // Only null and undefined fall through, so a client default of 0 or "" is used before the
  // attribute's other default.
  return unit ?? attribute.clientDefaultValue ?? attribute.defaultValue;
}
