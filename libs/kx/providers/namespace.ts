import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { FilterFactory } from './filter/filterFactory.ts';
import { FetchByOffsetMixin } from './lookupMixins.ts';

_registerLegacyNamespaceProp('FilterFactory', FilterFactory);
_registerLegacyNamespaceProp('FetchByOffsetMixin', FetchByOffsetMixin);
// No more than a name: whether something is one is told by its `getChildDataProvider`.
_registerLegacyNamespaceProp('TreeDataProvider', {});
