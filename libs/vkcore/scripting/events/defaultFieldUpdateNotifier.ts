import { store } from '../../state/store.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';
import * as actions from './scriptActions.ts';

type Told<Name extends keyof FieldUpdateNotifier> = Parameters<FieldUpdateNotifier[Name]>;

/** Writes the effects of scripts to the state, where edit screens read them. */
export class DefaultFieldUpdateNotifier implements FieldUpdateNotifier {
  fieldUpdateValue(...told: Told<'fieldUpdateValue'>): void {
    store.dispatch(actions.fieldUpdateValue(...told));
  }

  fieldUpdateMandatory(...told: Told<'fieldUpdateMandatory'>): void {
    store.dispatch(actions.fieldUpdateMandatory(...told));
  }

  fieldUpdateUpdatable(...told: Told<'fieldUpdateUpdatable'>): void {
    store.dispatch(actions.fieldUpdateUpdatable(...told));
  }

  fieldUpdateVisible(...told: Told<'fieldUpdateVisible'>): void {
    store.dispatch(actions.fieldUpdateVisible(...told));
  }

  fieldUpdateDisplayType(...told: Told<'fieldUpdateDisplayType'>): void {
    store.dispatch(actions.fieldUpdateDisplayType(...told));
  }

  actionUpdateDisableAction(...told: Told<'actionUpdateDisableAction'>): void {
    store.dispatch(actions.actionUpdateDisableAction(...told));
  }

  fieldUpdateChildRowAdded(...told: Told<'fieldUpdateChildRowAdded'>): void {
    store.dispatch(actions.fieldUpdateChildRowAdded(...told));
  }

  fieldUpdateChildRowDeleted(...told: Told<'fieldUpdateChildRowDeleted'>): void {
    store.dispatch(actions.fieldUpdateChildRowDeleted(...told));
  }

  updateScriptOutcome(...told: Told<'updateScriptOutcome'>): void {
    store.dispatch(actions.updateScriptOutcome(...told));
  }
}
