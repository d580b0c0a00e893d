/*
 * Passes a script's changes in how fields look on to the screens. Each setter goes through
 * `notifyScreens`, which adds the key and record type of the current event, while the subclass
 * supplies the field's path. Nothing is stored here: the setters leave the record untouched.
 */
import { DisplayType } from '../../constants/displayType.ts';
import type { FieldUpdateNotifier } from '../events/fieldUpdateNotifier.ts';
import { FieldUpdateNotifierRegistry } from '../events/fieldUpdateNotifierRegistry.ts';
import { notificationKeyOf, type ScriptFieldContext } from './scriptFieldContext.ts';

/**
 * A set of plain strings, since scripts can pass any text as a type.
 */
const displayTypes: ReadonlySet<string> = new Set(Object.values(DisplayType));

/** Lets scripts change how screens show the fields of a record or of a child item. */
export abstract class ScriptRecordWrapper {
  /** Without a context, screens aren't notified of changes. */
  constructor(readonly context: ScriptFieldContext | undefined) {}

  /** Returns the name that screens use for the field. */
  protected abstract pathOf(name: string): string;

  /**
   * Names the field that the event is about, not the one being changed. If a script run for "Name"
   * hides "Phone", the key is "accounts_Name" and the path "Phone".
   */
  getKey(): string {
    return this.context ? notificationKeyOf(this.context) : '';
  }

  setColumnMandatory(name: string, isMandatory: boolean): void {
    this.notifyScreens((to, key, resource) => to.fieldUpdateMandatory(key, resource, this.pathOf(name), isMandatory));
  }

  setColumnUpdatable(name: string, isUpdatable: boolean): void {
    this.notifyScreens((to, key, resource) => to.fieldUpdateUpdatable(key, resource, this.pathOf(name), isUpdatable));
  }

  setColumnVisible(name: string, isVisible: boolean): void {
    this.notifyScreens((to, key, resource) => to.fieldUpdateVisible(key, resource, this.pathOf(name), isVisible));
  }

  setColumnDisplayType(name: string, type: string): void {
    // An unknown type is dropped without an error, so screens receive only values of
    // `DisplayType`.
    if (!displayTypes.has(type)) return;
    this.notifyScreens((to, key, resource) => to.fieldUpdateDisplayType(key, resource, this.pathOf(name), type));
  }

  /**
   * The key is worked out anew for each call, because the context's fields can change after the
   * wrapper is created.
   */
  protected notifyScreens(notify: (to: FieldUpdateNotifier, key: string, resource: string) => void): void {
    if (this.context) notify(FieldUpdateNotifierRegistry.getIntance(), this.getKey(), this.context.resource);
  }
}
