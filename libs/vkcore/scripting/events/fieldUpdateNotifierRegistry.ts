/*
 * Passes each reported effect on to a list of notifiers, so that the state and, for example, an
 * assistant's conversation can both follow a script. It implements the same interface as its
 * notifiers, so code that reports an effect needn't know how many there are.
 */
import { Runtime } from '../../runtime/runtime.ts';
import { DefaultFieldUpdateNotifier } from './defaultFieldUpdateNotifier.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';

type Update<Name extends keyof FieldUpdateNotifier> = Parameters<FieldUpdateNotifier[Name]>;

/** Reports the effects of scripts to all notifiers, in the order in which the notifiers were added. */
export class FieldUpdateNotifierRegistry implements FieldUpdateNotifier {
  /**
   * The default notifier comes first, so the store is updated before the added notifiers are
   * called.
   */
  readonly notifiers: FieldUpdateNotifier[] = [new DefaultFieldUpdateNotifier()];

  static getIntance(): FieldUpdateNotifierRegistry {
    return Runtime.current.get(FieldUpdateNotifierRegistry);
  }

  /** Returns a function that removes the notifier. */
  addNotifier(notifier: FieldUpdateNotifier): () => void {
    // Duplicates aren't filtered out: a notifier that is added twice is called twice.
    this.notifiers.push(notifier);
    return () => {
      // Looks up the position only now, because it shifts when earlier notifiers are removed.
      const index = this.notifiers.indexOf(notifier);
      // For a notifier that is already gone, the index is -1, and `splice(-1, 1)` would remove the
      // last remaining one.
      if (index >= 0) this.notifiers.splice(index, 1);
    };
  }

  fieldUpdateValue(...args: Update<'fieldUpdateValue'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateValue(...args));
  }

  fieldUpdateMandatory(...args: Update<'fieldUpdateMandatory'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateMandatory(...args));
  }

  fieldUpdateUpdatable(...args: Update<'fieldUpdateUpdatable'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateUpdatable(...args));
  }

  fieldUpdateVisible(...args: Update<'fieldUpdateVisible'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateVisible(...args));
  }

  fieldUpdateDisplayType(...args: Update<'fieldUpdateDisplayType'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateDisplayType(...args));
  }

  actionUpdateDisableAction(...args: Update<'actionUpdateDisableAction'>): void {
    this.#notifyAll((notifier) => notifier.actionUpdateDisableAction(...args));
  }

  fieldUpdateChildRowAdded(...args: Update<'fieldUpdateChildRowAdded'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateChildRowAdded(...args));
  }

  fieldUpdateChildRowDeleted(...args: Update<'fieldUpdateChildRowDeleted'>): void {
    this.#notifyAll((notifier) => notifier.fieldUpdateChildRowDeleted(...args));
  }

  updateScriptOutcome(...args: Update<'updateScriptOutcome'>): void {
    this.#notifyAll((notifier) => notifier.updateScriptOutcome(...args));
  }

  /** Uses a copy of the list, because a notifier may remove itself. */
  #notifyAll(notify: (notifier: FieldUpdateNotifier) => void): void {
    // A notifier that is removed during the loop still gets this notification, and one that is
    // added gets only the next. An exception ends the loop and reaches the reporting code, so
    // later notifiers would miss the effect. `AssistantFieldUpdateNotifier` therefore catches its
    // own errors.
    for (const notifier of [...this.notifiers]) notify(notifier);
  }
}
