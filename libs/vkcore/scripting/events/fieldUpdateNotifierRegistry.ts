import { Runtime } from '../../runtime/runtime.ts';
import { DefaultFieldUpdateNotifier } from './defaultFieldUpdateNotifier.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';

type Told<Name extends keyof FieldUpdateNotifier> = Parameters<FieldUpdateNotifier[Name]>;

/** Reports the effects of scripts to all notifiers, in the order in which the notifiers were added. */
export class FieldUpdateNotifierRegistry implements FieldUpdateNotifier {
  readonly notifiers: FieldUpdateNotifier[] = [new DefaultFieldUpdateNotifier()];

  static getIntance(): FieldUpdateNotifierRegistry {
    return Runtime.current.get(FieldUpdateNotifierRegistry);
  }

  /** Returns a function that removes the notifier. */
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

  /** Uses a copy of the list, because a notifier may remove itself. */
  #tellAll(tell: (notifier: FieldUpdateNotifier) => void): void {
    for (const notifier of [...this.notifiers]) tell(notifier);
  }
}
