import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';

/** Makes the parts of an export. One that fails is logged, and the export goes on without it. */
export class ExportParts {
  /** Codes of the parts that failed, a slash before each. Empty when all went well. */
  errorText = '';

  async make<T>(code: VKCoreErrorCode, work: () => Promise<T>): Promise<T | undefined> {
    try {
      return await work();
    } catch (error) {
      VKCoreLogger.getLogger().error(`The log export lacks a part: ${code}`, error);
      this.errorText += `/${code}`;
      return undefined;
    }
  }
}
