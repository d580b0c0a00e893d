import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import type { Row } from '../../model/row.ts';
import type { RecordValues } from '../../util/values.ts';
import { splitPath } from './fieldPath.ts';
import { fillIn, findListLink, lastSegmentOf } from './listAddress.ts';

/** A field that refers to another record. The possible records depend on the record with the field. */
export interface ChoiceField {
  readonly name: string | undefined;
  readonly row: Row | undefined;
  /** The child item with the field, if it isn't a field of the record itself. */
  readonly childRow: RecordValues | undefined;
}

/**
 * Returns the URL of the records that the user can choose from in a field. Without a name, the field is the one that
 * refers to records of this type. Undefined if all of them can be chosen.
 */
export async function findChoicesAddress(
  resource: string,
  { name, row, childRow }: ChoiceField,
): Promise<string | undefined> {
  const type = row?.getDefinition().typeDefinition;
  if (!type) return undefined;
  const version = RESTVersionProvider.getInstance().getRESTFwkVersion();
  const attribute = name === undefined ? undefined : splitPath(name).name;
  const addresses = (childRow ? [...type.children.values()] : [type]).flatMap((owner) =>
    [...owner.attributes.values()]
      .filter((candidate) => attribute === undefined || candidate.name === attribute)
      .flatMap((candidate) => findListLink(owner, candidate, version)?.href ?? []),
  );
  const address = addresses.find((href) => attribute !== undefined || lastSegmentOf(href) === resource);
  const values = { ...row?.currentValues, ...childRow };
  // "${host}" is replaced later, by the server that the user is signed in to.
  const placeholders = [...(address?.matchAll(/(?<!\$)\{(\w+)\}/g) ?? [])].map(([, placeholder = '']) => placeholder);
  return placeholders.reduce(
    (filledAddress, placeholder) => filledAddress && fillIn(filledAddress, placeholder, values[placeholder] ?? ''),
    address,
  );
}
