import { RESTVersionProvider } from '../../connection/restVersionProvider.ts';
import type { Row } from '../../model/row.ts';
import type { RecordValues } from '../../util/values.ts';
import { splitPath } from './fieldPath.ts';
import { fillIn, findListLink, lastSegmentOf } from './listAddress.ts';

/** A field whose values are records, which depend on the record that the field belongs to. */
export interface ChoiceField {
  readonly name: string | undefined;
  readonly row: Row | undefined;
  /** The item of the record's child collection that has the field. */
  readonly childRow: RecordValues | undefined;
}

/**
 * Where the records of a type are that a field can be set to, for the record that has the field. Without a name, the field
 * is the one that is set to records of that type. Undefined when it can be any of them.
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
  const values = { ...row?.getCurrentValues(), ...childRow };
  // The signed-in server comes into "${host}" later.
  const places = [...(address?.matchAll(/(?<!\$)\{(\w+)\}/g) ?? [])].map(([, wanted = '']) => wanted);
  return places.reduce((filled, wanted) => filled && fillIn(filled, wanted, values[wanted] ?? ''), address);
}
