import { Constants } from '../../constants/index.ts';
import { getTypeLibResourceNames } from '../../definition/resourceNames.ts';
import type { Attribute } from '../../model/attribute.ts';
import { isDCLCustomField, isVNYForecastType } from '../../model/choiceFields.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { findListLink, lastSegmentOf } from './listAddress.ts';

/** Whether a custom field shows the record whose key is in another field, such as "Partner_c" for "Partner_Id_c". */
export function isDCLCustomAttribute({ name }: Attribute, type: ResourceTypeDefinition): boolean {
  const lowerName = name.toLowerCase();
  if (!lowerName.endsWith('_c')) return false;
  const key = lowerName.replace(/_c$/, '_id_c');
  return [...type.attributes.keys()].some((other) => other.toLowerCase() === key);
}

/** Whether a field refers to records of another type, instead of having a list of values. */
export function isLovUrlTopLevelResource(
  attribute: Attribute,
  type: ResourceTypeDefinition,
  version: number | undefined,
): boolean {
  const href = findListLink(type, attribute, version)?.href;
  if (!href?.includes('/')) return false;
  const name = lastSegmentOf(href);
  const holdsLists = Constants.TOPLEVEL_FCL_WITHFINDER.some((known) =>
    known.toLowerCase().includes(name.toLowerCase()),
  );
  if (holdsLists && /finder/i.test(href)) return false;
  return name === 'partnersLOV' || (name !== 'crmBusinessUnits' && getTypeLibResourceNames().includes(name));
}

/**
 * Whether a field has its own list of values. Fields that refer to records are excluded, because there are too many to
 * prefetch.
 */
const hasList = (attribute: Attribute, type: ResourceTypeDefinition, version: number | undefined) =>
  attribute.lov !== undefined && !isLovUrlTopLevelResource(attribute, type, version) && !isDCLCustomField(attribute);

/**
 * Returns the fields of a shape whose lists are prefetched. Dependent lists are fetched after the lists that they
 * depend on. Downloads for offline use include the fields that show chosen records.
 */
export function getPrefetchedFields(
  { fields, typeDefinition: type }: ShapedTypeDefinition,
  version: number | undefined,
  isPriming: boolean,
): readonly string[] {
  const isPrefetched = (attribute: Attribute) =>
    isVNYForecastType(attribute) ||
    (hasList(attribute, type, version) &&
      !type.isChildLov(attribute) &&
      (isPriming || !isDCLCustomAttribute(attribute, type)));
  return [...fields.values()].filter(isPrefetched).map(({ name }) => name);
}

/** Maps the fields whose lists depend on another field to the name of that field. */
export function getDependentFields(
  { fields, typeDefinition: type }: ShapedTypeDefinition,
  version: number | undefined,
): ReadonlyMap<string, string> {
  return new Map(
    [...fields.values()].flatMap((attribute) => {
      const parent = attribute.lov?.parentLov;
      const isDependent = !isVNYForecastType(attribute) && hasList(attribute, type, version);
      return parent !== undefined && isDependent ? [[attribute.name, parent]] : [];
    }),
  );
}
