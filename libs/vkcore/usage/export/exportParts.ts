import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';

/** Creates the parts of an export. If one fails, the error is logged and the export continues without it. */
export class ExportParts {
  /** Codes of the failed parts, with a slash before each. Empty if there were no errors. */
  errorText = '';

  async make<T>(code: VKCoreErrorCode, work: () => Promise<T>): Promise<T | undefined> {
    try {
      return await work();
    } catch (error) {
      VKCoreLogger.getLogger().error(`Failed to create a part of the log export: ${code}`, error);
      this.errorText += `/${code}`;
      return undefined;
    }
  }
}
