import { observableArray } from 'kxs/kxobservable';
import { actions, type model, services, state } from 'vkcore';
import type { ChildObject } from '../../navigation/navigationParameters.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import { getPrimaryFieldMapping } from '../../recordActions/handleAction.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { getCollectionOfRows, updateRelatedObjectDataforMM } from '../../templates/rowTemplateUtils.ts';
import type { TemplateItem } from '../../templates/templateItem.ts';

/** The order that the user has chosen for the whole list of those records. */
export function _getSavedSortPreferences(objectName: string, target: string) {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  const read = (end: string) => preferences.getPreference(`${objectName}-related-${target}_${end}`);
  const attribute = read('attr');
  if (typeof attribute !== 'string' || attribute === '') return undefined;
  return { sort: [{ attribute, direction: String(read('dir') || 'ascending') }] };
}

/** Items of a child collection, as cards. */
interface JoiningItems {
  readonly template: object;
  readonly child: ChildObject;
  readonly cards: () => readonly TemplateItem[];
}

/** Items that join the record with others show what those others are. Returns what shows it on new cards too. */
export function loadPartners(
  visit: ScreenVisit,
  objectName: string,
  { template, child, cards }: JoiningItems,
  row: model.Row,
): () => void {
  const target = child.props?.targetEntity;
  if (!target || !('hasM2MRelatedFields' in template) || cards().length === 0) return () => {};
  const key = `${visit.stateId}-${target}`;
  const show = () => {
    const { detail, lov } = state.store.getState();
    const partners = getCollectionOfRows(detail[visit.stateId]?.related?.[key]?.data);
    updateRelatedObjectDataforMM(partners, lov[target], observableArray(cards()), target, row, child.name);
  };
  visit.follow(({ detail }) => detail[visit.stateId]?.related?.[key]?.data, show);
  const mapping = getPrimaryFieldMapping(child.props?.fieldMapping);
  const values = row.getCurrentValues();
  const request = {
    ...getRouteDefForRelatedEntity(target, objectName, mapping, values, undefined, undefined, undefined, 'm2m'),
    elastic: _getSavedSortPreferences(objectName, target),
  };
  const isOwnType = (objectName === 'accounts' || objectName === 'contacts') && target.endsWith('_c');
  const sent = isOwnType ? { ...request, useElastic: false } : request;
  void state.store.dispatch(actions.fetchRelatedObjects(visit.stateId, key, sent));
  return show;
}
