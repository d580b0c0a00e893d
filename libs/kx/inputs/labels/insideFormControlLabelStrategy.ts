import type { AssistedControl } from '../editableValue/assistedControl.ts';
import { LabelStrategy } from './labelStrategy.ts';

/** Adds the label as the first element of a control that isn't a text field. */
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
