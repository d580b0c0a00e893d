import { Constants } from '../../constants/index.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import type { Attribute } from '../../model/attribute.ts';
import type { Link } from '../../model/link.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { toFinderValue } from '../../model/restQuery.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { findOwner } from './fieldPath.ts';

/**
 * Since version 7, the server's REST framework uses other names for the links to lists, and can omit all other links.
 * Servers that don't tell their version count as new.
 */
export const isNewFramework = (version = Infinity): boolean => version > 6;

const findLink = (type: ResourceTypeDefinition | undefined, name: string | undefined): Link | undefined =>
  name === undefined ? undefined : (type?.getItemLovLinks().get(name) ?? type?.getLovLinks().get(name));

/** Returns the link to a field's list that servers of this version support. */
export const findListLink = (
  type: ResourceTypeDefinition,
  { lov }: Pick<Attribute, 'lov'>,
  version: number | undefined,
): Link | undefined => findLink(type, isNewFramework(version) ? lov?.childRef : lov?.childRefForCreate);

/** Returns the URL of a field's list of values. Undefined if an old server has none. */
export function getListAddress(
  type: TypeDefinition | undefined,
  path: string,
  version: number | undefined,
): string | undefined {
  if (!type) throw new VKCoreError(VKCoreErrorCode.LOV_INVALID_TYPE, 'Type not found');
  const attribute = type.getAttribute(path);
  if (!attribute) throw createAttributeError('Attribute not found');
  const { childRef, childRefForCreate } = attribute.lov ?? {};
  if (!childRef && !childRefForCreate) throw createAttributeError('Attribute is not lov');
  const owner = findOwner(type, path);
  const link = findLink(owner, childRef);
  const linkForCreate = findLink(owner, childRefForCreate);
  if (!link && (isNewFramework(version) || !linkForCreate)) {
    throw createAttributeError('Attribute childRefForCreate or childRefLink missing.');
  }
  return (isNewFramework(version) ? link : linkForCreate)?.href;
}

const createAttributeError = (message: string) => new VKCoreError(VKCoreErrorCode.LOV_INVALID_ATTRIBUTE, message);

/** Returns the last part of the path: "lookups" for "https://crm.example/resources/lookups?finder=...". */
export function lastSegmentOf(address: string): string {
  const [path = ''] = address.split('?', 1);
  return path.slice(path.lastIndexOf('/') + 1);
}

/** A finder condition with a placeholder for which the app has no value. */
const unknownCode = /%2CBindLookupCode%3D[^}]*\}/;

/** Returns the URL that requests all values of a list. */
export function toRequestAddress(address: string, onlyData: boolean): string {
  const fixedAddress = address.replace(unknownCode, '');
  const separator = fixedAddress.includes('?') ? '&' : '?';
  return `${fixedAddress}${separator}limit=${Constants.CHILD_FETCH_LIMIT}${onlyData ? '&onlyData=true' : ''}`;
}

/** Escapes invalid characters in a URL. Keeps existing escapes: "%26" isn't the "&" between parameters. */
export const escapeAddress = (address: string): string => encodeURI(address).replace(/%25(?=[\dA-F]{2})/gi, '%');

/** Replaces the placeholder for an attribute, such as "{Country}", with a value. */
export function fillIn(address: string, name: string, value: unknown): string {
  const text = address.includes('finder') ? toFinderValue(value) : encodeURIComponent(String(value));
  return address.replaceAll(`{${name}}`, () => text);
}
