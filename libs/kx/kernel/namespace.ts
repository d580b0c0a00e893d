import { AgentUtils } from './agent.ts';
import * as Assert from './assert.ts';
import * as CollectionUtils from './collectionUtils.ts';
import * as ObjectUtils from './equality.ts';
import * as KeyUtils from './keyUtils.ts';
import * as StringUtils from './stringUtils.ts';

/**
 * Parts of the framework by name, for code that receives the framework as one object. Modules add themselves when they
 * load.
 */
export const kx = { AgentUtils, Assert, CollectionUtils, KeyUtils, Object: ObjectUtils, StringUtils };

/** Adds a part to the namespace, or replaces it. */
export function _registerLegacyNamespaceProp(name: string, value: unknown): void {
  Object.assign(kx, { [name]: value });
}
