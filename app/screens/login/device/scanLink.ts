import { handleScanException, scan } from '../../../device/deviceUtils.ts';
import { VKErrors } from '../../../vocabulary/errors.ts';

/** The text of a code that the user takes a picture of. Empty when there is none on it. */
export async function scanLink(): Promise<string> {
  try {
    return await scan();
  } catch (error) {
    if (error === VKErrors.BARCODE_SCAN_FAILED) return '';
    handleScanException(error);
    throw error;
  }
}
