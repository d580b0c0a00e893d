import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';

/** Nothing but a name, which older pages expect. */
export class ButtonLegacy {}

_registerLegacyNamespaceProp('ButtonLegacy', ButtonLegacy);
