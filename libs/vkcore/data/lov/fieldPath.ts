import type { Row } from '../../model/row.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';

/** "Note.NoteTypeCode" is an attribute of the items in the child collection "Note", "Type" one of the record itself. */
export function splitPath(path: string): { readonly childName: string | undefined; readonly name: string } {
  const dot = path.lastIndexOf('.');
  return { childName: dot < 0 ? undefined : path.slice(0, dot), name: path.slice(dot + 1) };
}

/** The type that has the field itself. */
export function findOwner(type: TypeDefinition | undefined, path: string): TypeDefinition | undefined {
  const { childName } = splitPath(path);
  return childName === undefined ? type : type?.children.get(childName);
}

/** The value that a record has in a field, or the item at `childIndex` of its child collection. */
export function findFieldValue(row: Row | undefined, path: string, childIndex: number | undefined): unknown {
  const { childName, name } = splitPath(path);
  if (childName === undefined) return row?.get(name);
  return childIndex === undefined ? undefined : row?.getChildRow(childName, childIndex)?.[name];
}
