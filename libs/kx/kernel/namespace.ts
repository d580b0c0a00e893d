import { AgentUtils } from './agent.ts';
import * as Assert from './assert.ts';
import * as CollectionUtils from './collectionUtils.ts';
import * as ObjectUtils from './equality.ts';
import * as KeyUtils from './keyUtils.ts';
import * as StringUtils from './stringUtils.ts';

/** Parts of the framework by name, for code that is handed the whole. Modules add theirs when they load. */
export const kx = { AgentUtils, Assert, CollectionUtils, KeyUtils, Object: ObjectUtils, StringUtils };

/** A name that is there already gets the new value. */
export function _registerLegacyNamespaceProp(name: string, value: unknown): void {
  Object.assign(kx, { [name]: value });
}
