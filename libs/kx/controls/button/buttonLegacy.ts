import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

/** Exists only because older applications expect the name. */
export class ButtonLegacy {}

_registerLegacyNamespaceProp('ButtonLegacy', ButtonLegacy);
