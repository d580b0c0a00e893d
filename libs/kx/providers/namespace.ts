import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { FilterFactory } from './filter/filterFactory.ts';
import { FetchByOffsetMixin } from './lookupMixins.ts';

_registerLegacyNamespaceProp('FilterFactory', FilterFactory);
_registerLegacyNamespaceProp('FetchByOffsetMixin', FetchByOffsetMixin);
// Only the name has to exist. Providers are recognized as trees by their method `getChildDataProvider`.
_registerLegacyNamespaceProp('TreeDataProvider', {});
