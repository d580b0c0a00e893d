import { getTypeDefinition } from '../userAccess/entityDetails.ts';
import type { CardSection } from './layoutTemplate.ts';
import { templateCodes } from './templateCodes.ts';

export { getEntityDetails, getTypeDefinition } from '../userAccess/entityDetails.ts';
export { getChildLayout, getChildProps } from './childLayouts.ts';
export { ViewTypes } from './definition.ts';
export { getLayout } from './getLayout.ts';
export { getDefaultSortAttributeForRelated, getSortAttributes } from './sorting.ts';

/** Returns the attribute that identifies the records of a type. */
export async function getItemKey(objectType: string): Promise<{ readonly name: string; value?: unknown }> {
  return { name: (await getTypeDefinition(objectType)).primaryKey };
}

/** Suggestions come from an outside service, so no object type describes their fields. */
export function getSalesSuggestionsTemplate(): CardSection {
  const field = (name: string) => ({ name, rawDisplayType: 'text', showLabel: false, hidden: false, readonly: true });
  return {
    kind: 'card',
    templateType: templateCodes.suggestion,
    primaryItem: field('subject'),
    secondaryItem: field('reason'),
    typeItem: field('type'),
  };
}
