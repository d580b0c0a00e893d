/*
 * Registers the time functions under the legacy name `TimeUtils` and exports them as one object.
 */
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import * as TimeUtils from './timeUtils.ts';

_registerLegacyNamespaceProp('TimeUtils', TimeUtils);

export { TimeUtils };
