/*
 * Lets scripts read and change a whole record, including its child collections. Changes go to the
 * row first and to the screens afterwards, so that screens hear of a state the row already has.
 * Child items are handed out in wrappers that share this one's context.
 */
import type { Row } from '../../model/row.ts';
import type { RecordValues } from '../../util/values.ts';
import { ScriptChildRowWrapper } from './scriptChildRowWrapper.ts';
import type { ScriptFieldContext } from './scriptFieldContext.ts';
import { ScriptRecordWrapper } from './scriptRecordWrapper.ts';

/** A record, as scripts see it. Their changes apply to the record itself. */
export class ScriptRowWrapper extends ScriptRecordWrapper {
  constructor(
    readonly row: Row,
    context: ScriptFieldContext | undefined,
  ) {
    super(context);
  }

  getRow(): Row {
    return this.row;
  }

  getColumn(name: string): unknown {
    return this.row.get(name);
  }

  /** Adds a new child item to the collection with this name, or sets the value of a field. */
  setColumn(name: string, value: unknown): void {
    // The row receives the bare item, since the wrapper exists only for scripts.
    if (value instanceof ScriptChildRowWrapper) this.row.insertChildRow(name, value.childRecord);
    else this.row.put(name, value);
    // Reads the value back from the row: after a child item is added, `value` is just its wrapper,
    // not what the row holds under this name.
    this.notifyScreens((to, key, resource) => to.fieldUpdateValue(key, resource, name, this.row.get(name)));
  }

  getOriginalValues(): RecordValues | undefined {
    return this.row.getSnapshot();
  }

  isNew(): boolean {
    return this.row.isNewRow();
  }

  getResourceName(): string {
    return this.row._getResourceName();
  }

  disableAction(action: string, isDisabled: boolean): void {
    // The record type serves as the key too, so the key is "accounts" whichever field the event is
    // about.
    this.notifyScreens((to, _key, resource) => to.actionUpdateDisableAction(resource, resource, action, isDisabled));
  }

  /**
   * Creates the item and inserts it at once, unlike `ScriptNewRow`, whose items must still be
   * added. The returned wrapper holds the same object that was passed to the row.
   */
  addNewChildRow(childName: string): ScriptChildRowWrapper {
    const item = this.row.createNewChildRow(childName);
    this.row.insertChildRow(childName, item);
    this.notifyScreens((to, key, resource) => to.fieldUpdateChildRowAdded(key, resource, childName));
    return new ScriptChildRowWrapper(item, this.getResourceName(), this.context, childName);
  }

  removeChildRow(childName: string, index: number): boolean {
    const isRemoved = this.row.removeChildRow(childName, index);
    // Screens hear of it only if the row really removed an item.
    if (isRemoved) this.notifyScreens((to, key, resource) => to.fieldUpdateChildRowDeleted(key, resource, childName));
    return isRemoved;
  }

  createSnapshot(): void {
    this.row.createSnapshot();
  }

  protected pathOf(name: string): string {
    return name;
  }
}
