import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { FilterFactory } from './filter/filterFactory.ts';
import { FetchByOffsetMixin } from './lookupMixins.ts';

_registerLegacyNamespaceProp('FilterFactory', FilterFactory);
_registerLegacyNamespaceProp('FetchByOffsetMixin', FetchByOffsetMixin);
// Only a name without members: a provider is a tree if it has `getChildDataProvider`.
_registerLegacyNamespaceProp('TreeDataProvider', {});
