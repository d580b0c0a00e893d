/*
 * Combines an `Error` that can be thrown with a `Message` of severity ERROR that can be shown, and
 * registers both concrete classes in the legacy namespace as soon as the module is loaded.
 */
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { Message } from './message.ts';

/** An error with a message for the user. */
class MessageError extends Error {
  readonly #message: Message;

  constructor(summary: string, detail = '') {
    // An empty detail falls back to the summary.
    super(detail || summary);
    this.#message = new Message(summary, detail, Message.SEVERITY_LEVEL.ERROR);
  }

  getMessage(): Message {
    return this.#message;
  }
}

export class ConverterError extends MessageError {
  override readonly name = 'Converter Error';
}

export class ValidatorError extends MessageError {
  override readonly name = 'Validator Error';
}

_registerLegacyNamespaceProp('ConverterError', ConverterError);
_registerLegacyNamespaceProp('ValidatorError', ValidatorError);
