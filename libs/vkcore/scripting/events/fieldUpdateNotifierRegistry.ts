import { Runtime } from '../../runtime/runtime.ts';
import { DefaultFieldUpdateNotifier } from './defaultFieldUpdateNotifier.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';

type Told<Name extends keyof FieldUpdateNotifier> = Parameters<FieldUpdateNotifier[Name]>;

/** Tells all listeners what scripts do, in the order in which they came. */
export class FieldUpdateNotifierRegistry implements FieldUpdateNotifier {
  readonly notifiers: FieldUpdateNotifier[] = [new DefaultFieldUpdateNotifier()];

  static getIntance(): FieldUpdateNotifierRegistry {
    return Runtime.current.get(FieldUpdateNotifierRegistry);
  }

  /** Returns a function that removes the notifier again. */
  addNotifier(notifier: FieldUpdateNotifier): () => void {
    this.notifiers.push(notifier);
    return () => {
      const index = this.notifiers.indexOf(notifier);
      if (index >= 0) this.notifiers.splice(index, 1);
    };
  }

  fieldUpdateValue(...told: Told<'fieldUpdateValue'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateValue(...told));
  }

  fieldUpdateMandatory(...told: Told<'fieldUpdateMandatory'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateMandatory(...told));
  }

  fieldUpdateUpdatable(...told: Told<'fieldUpdateUpdatable'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateUpdatable(...told));
  }

  fieldUpdateVisible(...told: Told<'fieldUpdateVisible'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateVisible(...told));
  }

  fieldUpdateDisplayType(...told: Told<'fieldUpdateDisplayType'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateDisplayType(...told));
  }

  actionUpdateDisableAction(...told: Told<'actionUpdateDisableAction'>): void {
    this.#tellAll((notifier) => notifier.actionUpdateDisableAction(...told));
  }

  fieldUpdateChildRowAdded(...told: Told<'fieldUpdateChildRowAdded'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateChildRowAdded(...told));
  }

  fieldUpdateChildRowDeleted(...told: Told<'fieldUpdateChildRowDeleted'>): void {
    this.#tellAll((notifier) => notifier.fieldUpdateChildRowDeleted(...told));
  }

  updateScriptOutcome(...told: Told<'updateScriptOutcome'>): void {
    this.#tellAll((notifier) => notifier.updateScriptOutcome(...told));
  }

  /** A copy of the list, as one who is told may leave it. */
  #tellAll(tell: (notifier: FieldUpdateNotifier) => void): void {
    for (const notifier of [...this.notifiers]) tell(notifier);
  }
}
