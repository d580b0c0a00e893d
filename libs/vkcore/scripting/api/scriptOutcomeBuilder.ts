/*
 * Collects what a script reports into a single `ScriptOutcome`, created together with the builder.
 * Calls add to it or overwrite parts of it in any order.
 */
import { Constants } from '../../constants/index.ts';
import { ScriptMessage, ScriptOutcome } from './scriptOutcome.ts';
import { ScriptRowWrapper } from './scriptRowWrapper.ts';

/** Lets a script report its result. */
export class ScriptOutcomeBuilder {
  readonly #outcome = new ScriptOutcome();

  constructor(readonly event: string) {}

  setModifiedObject(object: unknown): void {
    // The result holds the record itself, not the wrapper made for scripts.
    this.#outcome.modifiedObjects.push(object instanceof ScriptRowWrapper ? object.getRow() : object);
  }

  setModifiedProperty(name: string, value: unknown): void {
    this.#outcome.modifiedProperties.set(name, value);
  }

  setMessage(type: string, resourceBundleKey: string, message: string): void {
    const newMessage = new ScriptMessage(type, resourceBundleKey, message);
    newMessage.setEventName(this.event);
    this.#outcome.messages.push(newMessage);
  }

  /** Reports that the script has failed. Before a save, this prevents the save. */
  setErrorMessage(message: string): void {
    // The empty key marks the message as the text itself. A later `setOutcomeQualifier` replaces
    // the failure but keeps this message.
    this.setMessage(Constants.MESSAGE_TYPE_ERROR, '', message);
    this.setOutcomeQualifier(Constants.OUTCOME_TYPE_FAILURE);
  }

  setOutcomeQualifier(action: string): void {
    this.#outcome.resultAction = action;
  }

  /**
   * Returns the same object on each call.
   */
  getScriptOutcome(): ScriptOutcome {
    return this.#outcome;
  }
}
