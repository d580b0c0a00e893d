/*
 * Forwards each notification about a script's effect to the store, as the action of the same name.
 * It keeps no state of its own. `FieldUpdateNotifierRegistry` creates one as its first notifier,
 * so the store learns of an effect before any notifier that was added later.
 */
import { store } from '../../state/store.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';
import * as actions from './scriptActions.ts';

/**
 * Takes the parameters from the interface, so a changed signature there shows up here as a type
 * error wherever the action no longer fits.
 */
type Update<Name extends keyof FieldUpdateNotifier> = Parameters<FieldUpdateNotifier[Name]>;

/** Writes the effects of scripts to the state, where edit screens read them. */
export class DefaultFieldUpdateNotifier implements FieldUpdateNotifier {
  /**
   * Arguments are passed on by position. The compiler wouldn't notice if an action swapped two
   * strings, such as `key` and `resource`.
   */
  fieldUpdateValue(...args: Update<'fieldUpdateValue'>): void {
    store.dispatch(actions.fieldUpdateValue(...args));
  }

  fieldUpdateMandatory(...args: Update<'fieldUpdateMandatory'>): void {
    store.dispatch(actions.fieldUpdateMandatory(...args));
  }

  fieldUpdateUpdatable(...args: Update<'fieldUpdateUpdatable'>): void {
    store.dispatch(actions.fieldUpdateUpdatable(...args));
  }

  fieldUpdateVisible(...args: Update<'fieldUpdateVisible'>): void {
    store.dispatch(actions.fieldUpdateVisible(...args));
  }

  fieldUpdateDisplayType(...args: Update<'fieldUpdateDisplayType'>): void {
    store.dispatch(actions.fieldUpdateDisplayType(...args));
  }

  actionUpdateDisableAction(...args: Update<'actionUpdateDisableAction'>): void {
    store.dispatch(actions.actionUpdateDisableAction(...args));
  }

  fieldUpdateChildRowAdded(...args: Update<'fieldUpdateChildRowAdded'>): void {
    store.dispatch(actions.fieldUpdateChildRowAdded(...args));
  }

  fieldUpdateChildRowDeleted(...args: Update<'fieldUpdateChildRowDeleted'>): void {
    store.dispatch(actions.fieldUpdateChildRowDeleted(...args));
  }

  updateScriptOutcome(...args: Update<'updateScriptOutcome'>): void {
    store.dispatch(actions.updateScriptOutcome(...args));
  }
}
