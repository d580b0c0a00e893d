/*
 * Publishes the registration functions and the definition bridge under legacy namespace names when
 * the module is loaded.
 */
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import * as CustomElementBridge from './customElementBridge.ts';
import { DefinitionElementBridge } from './definitionBridge.ts';

_registerLegacyNamespaceProp('CustomElementBridge', CustomElementBridge);
_registerLegacyNamespaceProp('DefinitionElementBridge', DefinitionElementBridge);
