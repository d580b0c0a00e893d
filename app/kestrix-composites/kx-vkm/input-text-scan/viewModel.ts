/*
 * Adds scanning to the typed text input: a new text is stored in the field first and then reported
 * as the user's change.
 */
import { handleScanException, scan } from '../../../device/deviceUtils.ts';
import { TypedInput } from '../shared/field/index.ts';

export class InputTextScanViewModel extends TypedInput {
  async scan(): Promise<void> {
    const { name, readonly, value } = this.item;
    if (readonly.peek()) return;
    try {
      const scanned = await scan();
      // Scanning the present value again reports nothing.
      if (scanned === value.peek()) return;
      value.value = scanned;
      this.raiseValueChange({ name, value: scanned, userActionUpdate: true });
    } catch (error) {
      handleScanException(error);
    }
  }
}
