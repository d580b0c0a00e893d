import type { Row } from '../../model/row.ts';

/** Describes the event that scripts run for. */
export class ScriptFieldContext {
  row: Row | undefined;
  /** Type of the record. */
  resource = '';
  /** Name of the changed field. */
  attribute: string | undefined;
  /** Index in the child collection. -1 if the event isn't about a child item. */
  childIndex = -1;
  childName: string | undefined;
  /** The request with which the screen has run the scripts. */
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

/**
 * Returns the key under which screens find the effects of scripts: "accounts", "accounts_Name" or
 * "accounts_Contacts.Name".
 */
export function notificationKeyOf({ resource, attribute, childName }: ScriptFieldContext): string {
  if (!attribute) return resource;
  return childName ? `${resource}_${childName}.${attribute}` : `${resource}_${attribute}`;
}
