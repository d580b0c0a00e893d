import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ScriptOutcome } from '../api/scriptOutcome.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';

/** A conversation in which the assistant asks for the fields of a new record. */
export interface CreateConversation extends Pick<FieldUpdateNotifier, 'fieldUpdateMandatory' | 'fieldUpdateVisible'> {
  readonly row: Row;
  /** The messages appear with the next confirmation. */
  setScriptOutcomeMessages(outcome: ScriptOutcome): void;
}

/** Reports the effects of scripts to a conversation. Errors of the conversation don't affect the scripts. */
export class AssistantFieldUpdateNotifier implements FieldUpdateNotifier {
  constructor(readonly conversation: CreateConversation) {}

  /** Ignores paths such as "Contacts.Name", because scripts change child items in place. */
  fieldUpdateValue(_key: string, _resource: string, attribute: string, value: unknown): void {
    this.#try(({ row }) => {
      if (!attribute.includes('.')) row.put(attribute, value);
    });
  }

  fieldUpdateMandatory(...args: Parameters<FieldUpdateNotifier['fieldUpdateMandatory']>): void {
    this.#try((conversation) => conversation.fieldUpdateMandatory(...args));
  }

  fieldUpdateVisible(...args: Parameters<FieldUpdateNotifier['fieldUpdateVisible']>): void {
    this.#try((conversation) => conversation.fieldUpdateVisible(...args));
  }

  updateScriptOutcome(_key: string, outcome: ScriptOutcome): void {
    this.#try((conversation) => conversation.setScriptOutcomeMessages(outcome));
  }

  // A conversation doesn't show any of these.
  fieldUpdateUpdatable(): void {}
  fieldUpdateDisplayType(): void {}
  actionUpdateDisableAction(): void {}
  fieldUpdateChildRowAdded(): void {}
  fieldUpdateChildRowDeleted(): void {}

  #try(notify: (conversation: CreateConversation) => void): void {
    try {
      notify(this.conversation);
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to report the effect of a script to the assistant: ', error);
    }
  }
}
