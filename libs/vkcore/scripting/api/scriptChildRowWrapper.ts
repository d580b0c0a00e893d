/*
 * Gives scripts access to one item of a child collection. Values are read from and written
 * straight to the item's own object, and each write is then announced to the screens under a path
 * that includes the collection's name. The context describes the running event, which may be about
 * another item than the wrapped one.
 */
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';
import { ScriptRecordWrapper } from './scriptRecordWrapper.ts';

/** A child item, as scripts see it. */
export class ScriptChildRowWrapper extends ScriptRecordWrapper {
  constructor(
    readonly childRecord: RecordValues,
    readonly resource: string,
    context: ScriptFieldContext | undefined,
    readonly childName: string,
  ) {
    super(context);
  }

  getColumn(name: string): unknown {
    return this.childRecord[name];
  }

  setColumn(name: string, value: unknown): void {
    this.childRecord[name] = value;
    this.notifyScreens((to, key, resource) => to.fieldUpdateValue(key, resource, this.pathOf(name), value));
  }

  /** Returns the item that the event is about, as it was in the record's latest snapshot. */
  getOriginalValues(): RecordValues | undefined {
    // The index comes from the event. At -1 there is no such item, so the result is undefined.
    const collection = this.context?.row?.getSnapshot()?.[this.childName];
    return isChildCollection(collection) ? collection.items[this.context?.childIndex ?? -1] : undefined;
  }

  isNew(): boolean {
    return true;
  }

  getResourceName(): string {
    return this.resource;
  }

  disableAction(action: string, isDisabled: boolean): void {
    const childName = this.context?.childName;
    // The key leaves out the changed field: "accounts_Contacts" here, where `getKey` would give
    // "accounts_Contacts.Name".
    this.notifyScreens((to, _key, resource) => {
      const key = childName ? `${resource}_${childName}` : resource;
      to.actionUpdateDisableAction(key, resource, action, isDisabled);
    });
  }

  protected pathOf(name: string): string {
    return `${this.childName}.${name}`;
  }
}
