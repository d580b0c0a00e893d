/*
 * Loads the pictures of a record and of the items on its page, and puts them on their fields and
 * cards. Both loaders work alike: they leave if there is nothing to load or a request is already
 * running, dispatch a fetch, and then read the result from the store. The record's own picture is
 * stored by object name and key, those of the items by the visit's state ID and the child's name.
 * `findPictureKey` decides which record's picture stands for an item.
 */
import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { actions, type model, state } from 'vkcore';
import type { LayoutField } from '../../layout/layoutField.ts';
import type { ChildSection } from '../../layout/layoutTemplate.ts';
import { toPlainKey } from '../../records/relation.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { findItemUsingKey } from '../../templates/findItems.ts';
import { isEmpty, itemsOf, type Values } from '../../templates/record.ts';
import { isTemplateItem, keyOf, type TemplateItem } from '../../templates/templateItem.ts';
import { setAvatarForField, setAvatarsForList } from '../../templates/values/avatars.ts';
import { CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY } from '../../vocabulary/limits.ts';

/** Product lines refer to a product or to a group of products. Both have pictures. */
const productKeys: Readonly<Record<string, readonly [group: string, product: string] | undefined>> = {
  ChildRevenue: ['ProdGroupId', 'InventoryItemId'],
  WqjProdAssoc1: ['ProductGroupId', 'InventoryItemId'],
};

/** Returns the key of the record whose picture represents an item. */
export function findPictureKey(item: Values, childName: string, sourceKey: string | undefined): string | undefined {
  // For ChildRevenue with the source key InventoryItemId, an item without a product but with
  // ProdGroupId 5 gives "5". Other child collections have no second field to fall back on, so only
  // their source key counts.
  const [group, product] = productKeys[childName] ?? [];
  const sourceValue = sourceKey && item[sourceKey];
  const otherName = sourceKey === product ? group : product;
  const key = isEmpty(sourceValue) ? otherName && item[otherName] : sourceValue;
  return isEmpty(key) ? undefined : String(key);
}

/** Shows the picture of the record itself, which may have to be loaded from the server. */
export async function loadOwnPicture(field: LayoutField, objectName: string, row: model.Row): Promise<void> {
  const key = String(row.getPrimaryKeyValue());
  // A function, because the entry must be read again after the request has changed the store.
  const entry = () => state.store.getState().avatars[objectName]?.[key];
  if (isEmpty(field.avatarId) || entry()?.stage === 'asked') return;
  const request = { objectName, row: row.currentValues };
  await state.store.dispatch(actions.fetchAvatar(objectName, key, String(field.avatarId), request));
  await setAvatarForField(field, entry());
}

/** Shows the pictures of all items of a child collection that have a card on the page. */
export async function loadItemPictures(visit: ScreenVisit, section: ChildSection, row: model.Row): Promise<void> {
  const { name, props } = section.child;
  // The limit applies before the filter, so a card without a picture still uses up one of the
  // places.
  const cards: ObservableArray<TemplateItem> = observableArray(
    (section.items?.peek() ?? [])
      .filter(isTemplateItem)
      .slice(0, CHILD_ITEMS_TO_DISPLAY_IN_SUMMARY)
      .filter(({ avatarItem }) => avatarItem?.rendered),
  );
  const items = itemsOf(row.currentValues, name);
  const sourceKey = props.fieldMapping?.[0]?.sourceKey;
  // Maps the key of each card to the key of its picture. Two cards for product 5 both map to "5".
  // Cards without a matching item or a picture key are left out.
  const keys = Object.fromEntries(
    cards.peek().flatMap((card) => {
      const item = card.itemKey && findItemUsingKey(items, toPlainKey(card.itemKey));
      const key = item && findPictureKey(item, name, sourceKey);
      return key ? [[keyOf(card), key]] : [];
    }),
  );
  const { stateId } = visit;
  const entry = () => state.store.getState().avatars[stateId]?.[name];
  if (Object.keys(keys).length === 0 || entry()?.stage === 'asked') return;
  await state.store.dispatch(actions.fetchAvatarList(stateId, name, Object.values(keys)));
  const pictures = entry()?.data ?? {};
  // The visit may have ended during the request, and its cards then need no pictures.
  if (!visit.isOver && Object.keys(pictures).length > 0) await setAvatarsForList(cards, pictures, true, keys);
}
