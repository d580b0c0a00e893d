import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { LabelStrategy } from './labelStrategy.ts';

/** Puts the label into a control that is no text field, before all else. */
export class InsideFormControlLabelStrategy extends LabelStrategy {
  override shouldUpdate(): boolean {
    return false;
  }

  protected override _GetLabelParent(control: AssistedControl): HTMLElement {
    return control._getRootElement();
  }

  protected override _GetLabelClass(): string {
    return 'kx-form-control-label-inside';
  }
}
