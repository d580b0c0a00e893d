import type { model } from 'vkcore';
import { VKErrors } from '../vocabulary/index.ts';
import { buildCard } from './buildCard.ts';
import { buildItemActions, type LayoutSource, readChildSection } from './buildSections.ts';
import type { LayoutDefinition, SectionProps } from './definition.ts';
import { isTrueFor, loadSource, logError } from './layoutSource.ts';
import type { FieldSetTemplate, LayoutTemplate } from './layoutTemplate.ts';
import { selectLayout } from './select.ts';

type Row = model.Row;

/**
 * Returns the object type whose definition contains the layouts of a child collection. Usually that's the type with the
 * collection, but the layouts for participants of interactions belong to wrap-ups.
 */
const getTypeWithLayouts = (objectType: string, childName: string) =>
  childName === 'InteractionParticipants' ? 'wrapUps' : objectType;

export const loadChildSource = (objectType: string, childName: string, viewType: string): Promise<LayoutSource> =>
  loadSource(objectType, viewType, getTypeWithLayouts(objectType, childName));

/** Builds the card, page or form of a child item. */
export function buildChildPage(source: LayoutSource, layout: LayoutDefinition, childName: string): LayoutTemplate {
  const sections: LayoutTemplate = (layout.fieldSets ?? []).map((fieldSet): FieldSetTemplate => {
    const card = buildCard(source, readChildSection(fieldSet, childName));
    const contextualActions = buildItemActions(source, layout, childName);
    const commonProperties = { contextualActions, templateType: fieldSet.props?.template };
    return 'items' in card
      ? { kind: 'collection', ...card, ...commonProperties }
      : { kind: 'card', ...card, ...commonProperties };
  });
  sections.layoutId = layout.id;
  return sections;
}

/**
 * Returns the layout of a child collection for a view. The parent's row and the child's values select one of several
 * layouts.
 */
export async function getChildLayout(
  objectType: string,
  childName: string,
  viewType: string,
  row?: Row,
  childValues?: Row['currentValues'],
): Promise<LayoutTemplate> {
  const source = await loadChildSource(objectType, childName, viewType);
  const views = source.feature.children.get(childName) ?? [];
  const layout = selectLayout(views, viewType, source.audience, isTrueFor(row, childValues));
  if (layout) return buildChildPage(source, layout, childName);
  logError(`ViewConstructor :: No layout for ${childName} of ${objectType} in ${viewType}`);
  return Promise.reject();
}

/** Properties of the section that shows a child collection, or records of another type. */
export type ChildProps = { readonly props: SectionProps; readonly name: string } & (
  | { readonly isChild: true; readonly isAttachmentType: boolean }
  | { readonly isChild: false }
);

export async function getChildProps(objectType: string, childName: string, viewType: string): Promise<ChildProps> {
  try {
    const { feature, audience, type } = await loadChildSource(objectType, childName, viewType);
    const layout = selectLayout(feature.children.get(childName) ?? [], viewType, audience);
    const props = layout?.fieldSets?.find(({ id }) => id === childName)?.props;
    if (props?.targetEntity) return { props, name: props.targetEntity, isChild: false };
    if (props?.childName) {
      const isAttachmentType = type.getAttachmentTypeName() === childName;
      return { props, name: props.childName, isChild: true, isAttachmentType };
    }
    throw new Error(`No section shows ${childName}`);
  } catch (error) {
    logError(`ViewConstructor :: Error getting the child props for feature: ${objectType} ${childName}`, error);
    return Promise.reject(VKErrors.FEATURE_GET_ERROR);
  }
}
