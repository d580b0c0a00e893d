import type { model } from 'vkcore';
import { findIcon } from '../icons/names.ts';
import { VKErrors } from '../vocabulary/index.ts';
import { buildActions } from './buildActions.ts';
import { buildSections, type LayoutSource } from './buildSections.ts';
import { type LayoutDefinition, type ViewType, ViewTypes } from './definition.ts';
import { isTrueFor, loadSource, logError } from './layoutSource.ts';
import { type FieldSetTemplate, type LayoutTemplate, type NoLayout, slotNames } from './layoutTemplate.ts';
import { selectLayout } from './select.ts';
import { templateCodes } from './templateCodes.ts';

type Row = model.Row;
type TypeDefinition = model.TypeDefinition;

/**
 * Shows phone numbers and email addresses as plain text in pickers and search results, where a tap must choose the
 * record instead of starting a call.
 */
function showContactDetailsAsText(section: FieldSetTemplate | undefined): void {
  if (section?.kind !== 'card') return;
  for (const name of slotNames) {
    const slot = section[name];
    if (typeof slot === 'object' && ['phone', 'mobile', 'email'].includes(slot.rawDisplayType)) {
      slot.rawDisplayType = 'text';
    }
  }
}

/** Builds the layout of search results for types that don't define one. */
function searchLayoutOf({ displayAttributes }: TypeDefinition): LayoutDefinition {
  const fields = displayAttributes.map(({ id, importance }) => ({ name: id, itemType: `${importance}Item` }));
  return { fieldSets: [{ props: { template: templateCodes.search }, fields }] };
}

/** Returns the layout of the type's lists, without actions, for views that have no layout of their own. */
function listLayoutOf({ feature, audience }: LayoutSource): LayoutDefinition | undefined {
  const layout = selectLayout(feature.views, ViewTypes.LIST, audience);
  return layout && { ...layout, contextualActions: [] };
}

function buildList(source: LayoutSource, layout: LayoutDefinition): LayoutTemplate {
  const sections = buildSections(source, layout);
  const [first] = sections;
  if (first) {
    first.fields = layout.fieldSets?.[0]?.fields ?? [];
    first.contextualActions = buildActions(layout.contextualActions ?? [], source.actions, source.objectType);
  }
  return sections;
}

function buildPicker(source: LayoutSource, layout: LayoutDefinition): LayoutTemplate {
  const sections = buildSections(source, layout, layout.contextualActions ?? []);
  const [first] = sections;
  if (first) first.fields = layout.fieldSets?.[0]?.fields ?? [];
  showContactDetailsAsText(first);
  return sections;
}

function buildSearch(source: LayoutSource): LayoutTemplate {
  const layout = selectLayout(source.feature.views, ViewTypes.SEARCH, { roles: [], regions: [] });
  const sections = buildSections({ ...source, actions: [] }, layout ?? searchLayoutOf(source.type));
  const [first] = sections;
  showContactDetailsAsText(first);
  const icon = findIcon(source.feature.icon);
  if (first?.kind === 'card' && icon) first.iconItem = icon;
  return sections;
}

/** Builds the layout of a record's page or form. */
export function buildPage(source: LayoutSource, layout: LayoutDefinition): LayoutTemplate {
  const sections: LayoutTemplate = buildSections(source, layout);
  const [first] = sections;
  if (first && source.viewType === ViewTypes.DETAIL) {
    // A page with a section for activity feeds needs no action that leads to them.
    const hasFeeds = layout.fieldSets?.some(({ id }) => id === 'viewActivities');
    const actions = (layout.contextualActions ?? []).filter(({ id }) => !hasFeeds || id !== 'viewActivities');
    first.contextualActions = buildActions(actions, source.actions, source.objectType);
  }
  sections.layoutId = layout.id;
  return sections;
}

const builders: ReadonlyMap<string, (source: LayoutSource, layout: LayoutDefinition) => LayoutTemplate> = new Map([
  [ViewTypes.LIST, buildList],
  [ViewTypes.PICKER, buildPicker],
  [ViewTypes.HOME, (source, layout) => buildSections(source, layout)],
]);

type PageView = typeof ViewTypes.DETAIL | typeof ViewTypes.EDIT;

/**
 * Returns the layout of an object type for this user and view, ready to be filled with records. For pages and forms,
 * the row selects one of several layouts. Rejects with "VKM-101" or "VKM-201".
 */
export function getLayout(objectType: string, viewType: PageView, row?: Row): Promise<LayoutTemplate | NoLayout>;
export function getLayout(objectType: string, viewType: Exclude<ViewType, PageView>): Promise<LayoutTemplate>;
export function getLayout(
  objectType: string,
  viewType: string,
  row?: Row,
): Promise<LayoutTemplate | NoLayout | undefined>;
export async function getLayout(
  objectType: string,
  viewType: string,
  row?: Row,
): Promise<LayoutTemplate | NoLayout | undefined> {
  const source = await loadSource(objectType, viewType);
  const { views } = source.feature;
  if (viewType === ViewTypes.SEARCH) return buildSearch(source);
  if (viewType === ViewTypes.DETAIL || viewType === ViewTypes.EDIT) {
    const page = selectLayout(views, viewType, source.audience, isTrueFor(row));
    return page?.fieldSets ? buildPage(source, page) : {};
  }
  const build = builders.get(viewType);
  if (!build) return undefined;
  const layout = selectLayout(views, viewType, source.audience) ?? listLayoutOf(source);
  if (layout) return build(source, layout);
  logError(`ViewConstructor :: No layout of ${objectType} for ${viewType}`);
  return Promise.reject(VKErrors.FEATURE_GET_ERROR);
}
