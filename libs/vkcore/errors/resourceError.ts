import { VKCoreError } from './vkCoreError.ts';
import type { VKCoreErrorCode } from './vkCoreErrorCode.ts';

/** An error that concerns records of an object type, or of one of its child collections. */
export class ResourceError extends VKCoreError {
  childName: string | undefined;

  constructor(
    errorCode: VKCoreErrorCode,
    message: string,
    child?: unknown,
    public resource?: string | undefined,
  ) {
    super(errorCode, message, child);
  }

  getResource(): string | undefined {
    return this.resource;
  }

  setResource(resource: string | undefined): void {
    this.resource = resource;
  }

  getChildName(): string | undefined {
    return this.childName;
  }

  setChildName(childName: string | undefined): void {
    this.childName = childName;
  }
}
