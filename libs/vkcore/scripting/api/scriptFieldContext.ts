import type { Row } from '../../model/row.ts';

/** Where something happened that scripts run for. */
export class ScriptFieldContext {
  row: Row | undefined;
  /** The type of the record. */
  resource = '';
  /** The field that changed. */
  attribute: string | undefined;
  /** Of the item in its child collection, -1 when it is not about one. */
  childIndex = -1;
  childName: string | undefined;
  /** What the screen had asked for. */
  routerState: unknown;

  getRow(): Row | undefined {
    return this.row;
  }

  setRow(row: Row | undefined): void {
    this.row = row;
  }

  getResource(): string {
    return this.resource;
  }

  setResource(resource: string): void {
    this.resource = resource;
  }

  getAttribute(): string | undefined {
    return this.attribute;
  }

  setAttribute(attribute: string | undefined): void {
    this.attribute = attribute;
  }

  getChildIndex(): number {
    return this.childIndex;
  }

  setChildIndex(childIndex: number): void {
    this.childIndex = childIndex;
  }

  getChildName(): string | undefined {
    return this.childName;
  }

  setChildName(childName: string | undefined): void {
    this.childName = childName;
  }

  getRouterState(): unknown {
    return this.routerState;
  }

  setRouterState(routerState: unknown): void {
    this.routerState = routerState;
  }
}

/** Under which screens find what scripts did: "accounts", "accounts_Name" or "accounts_Contacts.Name". */
export function notificationKeyOf({ resource, attribute, childName }: ScriptFieldContext): string {
  if (!attribute) return resource;
  return childName ? `${resource}_${childName}.${attribute}` : `${resource}_${attribute}`;
}
