export { getPropagationMetadataViaCache, type PropagationMetadata } from '../binding/propagation.ts';
