import { type ObservableArray, observableArray } from 'kxs/kxobservable';
import { actions, type model, services, state } from 'vkcore';
import type { ChildSection } from '../../layout/layoutTemplate.ts';
import { getRouteDefForRelatedEntity } from '../../navigation/routeDefHelper.ts';
import { getPrimaryFieldMapping } from '../../recordActions/handleAction.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { getCollectionOfRows, updateRelatedObjectDataforMM } from '../../templates/rowTemplateUtils.ts';
import { isTemplateItem, type TemplateItem } from '../../templates/templateItem.ts';
import { relationOf } from './relation.ts';

/** The order that the user has chosen for the whole list of those records. */
export function _getSavedSortPreferences(objectName: string, target: string) {
  const preferences = services.LocalStoreUserPreferencesProvider.getInstance();
  const read = (end: string) => preferences.getPreference(`${objectName}-related-${target}_${end}`);
  const attribute = read('attr');
  if (typeof attribute !== 'string' || attribute === '') return undefined;
  return { sort: [{ attribute, direction: String(read('dir') || 'ascending') }] };
}

/** Items that join the record with others show what those others are. */
export function loadPartners(visit: ScreenVisit, objectName: string, section: ChildSection, row: model.Row): void {
  const { template, child, items } = section;
  const target = child.props.targetEntity;
  if (!target || !('hasM2MRelatedFields' in template) || !items?.peek().length) return;
  const key = `${visit.stateId}-${target}`;
  const show = (data: unknown) => {
    const cards: ObservableArray<TemplateItem> = observableArray(items.peek().filter(isTemplateItem));
    const lists = state.store.getState().lov[target];
    updateRelatedObjectDataforMM(getCollectionOfRows(data), lists, cards, target, row, child.name);
  };
  visit.follow(({ detail }) => detail[visit.stateId]?.related?.[key]?.data, show);
  const mapping = getPrimaryFieldMapping(relationOf(child).props?.fieldMapping);
  const values = row.getCurrentValues();
  const request = {
    ...getRouteDefForRelatedEntity(target, objectName, mapping, values, undefined, undefined, undefined, 'm2m'),
    elastic: _getSavedSortPreferences(objectName, target),
  };
  const isOwnType = (objectName === 'accounts' || objectName === 'contacts') && target.endsWith('_c');
  const sent = isOwnType ? { ...request, useElastic: false } : request;
  void state.store.dispatch(actions.fetchRelatedObjects(visit.stateId, key, sent));
}
