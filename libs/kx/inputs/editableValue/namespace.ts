/*
 * Publishes the helpers of `utils.ts` under the legacy namespace.
 */
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import * as EditableValueUtils from './utils.ts';

_registerLegacyNamespaceProp('EditableValueUtils', EditableValueUtils);
