/*
 * Importing this module registers three objects under their own names through
 * `_registerLegacyNamespaceProp`; it exports nothing.
 */
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { DataProviderFeatureChecker } from '../providers/featureChecker.ts';
import { Test } from './automation.ts';
import * as Components from './components.ts';

for (const [name, value] of Object.entries({ Components, DataProviderFeatureChecker, Test })) {
  _registerLegacyNamespaceProp(name, value);
}
