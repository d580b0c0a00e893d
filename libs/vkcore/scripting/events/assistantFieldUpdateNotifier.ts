import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import type { ScriptOutcome } from '../api/scriptOutcome.ts';
import type { FieldUpdateNotifier } from './fieldUpdateNotifier.ts';

/** A conversation in which the assistant asks for the fields of a new record. */
export interface CreateConversation extends Pick<FieldUpdateNotifier, 'fieldUpdateMandatory' | 'fieldUpdateVisible'> {
  readonly row: Row;
  /** To be shown with its next confirmation. */
  setScriptOutcomeMessages(outcome: ScriptOutcome): void;
}

/** Lets a conversation follow what scripts do to its record. Its failures do not reach the scripts. */
export class AssistantFieldUpdateNotifier implements FieldUpdateNotifier {
  constructor(readonly conversation: CreateConversation) {}

  /** Items of child collections are changed in place: a path is no attribute of the record. */
  fieldUpdateValue(_key: string, _resource: string, attribute: string, value: unknown): void {
    this.#try(({ row }) => {
      if (!attribute.includes('.')) row.put(attribute, value);
    });
  }

  fieldUpdateMandatory(...told: Parameters<FieldUpdateNotifier['fieldUpdateMandatory']>): void {
    this.#try((conversation) => conversation.fieldUpdateMandatory(...told));
  }

  fieldUpdateVisible(...told: Parameters<FieldUpdateNotifier['fieldUpdateVisible']>): void {
    this.#try((conversation) => conversation.fieldUpdateVisible(...told));
  }

  updateScriptOutcome(_key: string, outcome: ScriptOutcome): void {
    this.#try((conversation) => conversation.setScriptOutcomeMessages(outcome));
  }

  // A conversation shows none of these.
  fieldUpdateUpdatable(): void {}
  fieldUpdateDisplayType(): void {}
  actionUpdateDisableAction(): void {}
  fieldUpdateChildRowAdded(): void {}
  fieldUpdateChildRowDeleted(): void {}

  #try(tell: (conversation: CreateConversation) => void): void {
    try {
      tell(this.conversation);
    } catch (error) {
      VKCoreLogger.getLogger().error('The assistant could not follow a script: ', error);
    }
  }
}
