import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';

/**
 * Splits the path of a field. "Note.NoteTypeCode" is an attribute of the items in the child collection "Note", "Type"
 * is an attribute of the record itself.
 */
export function splitPath(path: string): { readonly childName: string | undefined; readonly name: string } {
  const dot = path.lastIndexOf('.');
  return { childName: dot < 0 ? undefined : path.slice(0, dot), name: path.slice(dot + 1) };
}

/** Returns the type that declares the field. */
export function findOwner(type: TypeDefinition | undefined, path: string): TypeDefinition | undefined {
  const { childName } = splitPath(path);
  return childName === undefined ? type : type?.children.get(childName);
}

/** Returns the value of a field, either of the record itself or of the child item at `childIndex`. */
export function findFieldValue(row: Row | undefined, path: string, childIndex: number | undefined): unknown {
  const { childName, name } = splitPath(path);
  if (childName === undefined) return row?.get(name);
  return childIndex === undefined ? undefined : row?.getChildRow(childName, childIndex)?.[name];
}
