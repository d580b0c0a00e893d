import { Constants } from '../../constants/index.ts';
import { getTypeLibResourceNames } from '../../definition/resourceNames.ts';
import type { Attribute } from '../../model/attribute.ts';
import { isDCLCustomField, isVNYForecastType } from '../../model/choiceFields.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { findListLink, lastSegmentOf } from './listAddress.ts';

/** Whether a custom field shows the record that another one has the key of: "Partner_c" beside "Partner_Id_c". */
export function isDCLCustomAttribute({ name }: Attribute, type: ResourceTypeDefinition): boolean {
  const own = name.toLowerCase();
  if (!own.endsWith('_c')) return false;
  const key = own.replace(/_c$/, '_id_c');
  return [...type.attributes.keys()].some((other) => other.toLowerCase() === key);
}

/** Whether a field is set to records of a type instead of values from a list. */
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

/** Whether a field has a list of values of its own. Records to choose from are too many to be fetched ahead. */
const hasList = (attribute: Attribute, type: ResourceTypeDefinition, version: number | undefined) =>
  attribute.lov !== undefined && !isLovUrlTopLevelResource(attribute, type, version) && !isDCLCustomField(attribute);

/**
 * The fields of a shape whose lists are fetched before anybody opens them. Lists that depend on other fields wait for
 * these. Offline priming also takes the fields that show chosen records.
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

/** The fields of a shape whose lists depend on the value of another field, by their names. */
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
