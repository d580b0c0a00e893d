/*
 * Runs the scripts of one event against a record, one after the other, and turns a reported
 * failure into a rejected promise. The factory at the end packs its arguments into a context and
 * creates the processor; nothing runs until process() is called. That method fetches the texts,
 * queues them as one task and hands each to #run, which gives the script wrappers around the
 * shared record and a builder for its outcome. The outcome is then published to the notifier
 * registry, and only after that checked for failure.
 */
import { Constants } from '../../constants/index.ts';
import { ScriptError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { TranslationService } from '../../model/translationService.ts';
import { ScriptChildRowWrapper } from '../api/scriptChildRowWrapper.ts';
import { ScriptFieldContext } from '../api/scriptFieldContext.ts';
import type { ScriptMessage, ScriptOutcome } from '../api/scriptOutcome.ts';
import { ScriptOutcomeBuilder } from '../api/scriptOutcomeBuilder.ts';
import { ScriptRowWrapper } from '../api/scriptRowWrapper.ts';
import { ScriptRunner } from '../engine/scriptRunner.ts';
import { ScriptingMetaDataProvider } from '../metadata/scriptingMetaDataProvider.ts';
import { FieldUpdateNotifierRegistry } from './fieldUpdateNotifierRegistry.ts';

/** Runs the scripts of one event. */
export class ScriptProcessor {
  constructor(
    readonly key: string,
    readonly row: Row,
    readonly event: string,
    readonly context: ScriptFieldContext,
  ) {}

  /**
   * Returns the record, which the scripts change in place. Rejects with a `ScriptError` if a script reports a failure.
   * A faulty or slow script is only logged, and the others still run, so that users can continue their work.
   */
  async process(): Promise<Row> {
    const { resource, childName } = this.context;
    const texts = await ScriptingMetaDataProvider.getInstance().fetchScripts(resource, this.event, childName);
    // Covers both undefined, when no event matches, and an empty list, when no script was
    // selected. The queue isn't used then.
    if (!texts?.length) return this.row;
    // The whole event is one queued task. Each script is awaited before the next starts, so a
    // later one sees the changes that earlier ones made to the record. A ScriptError from #run
    // ends the loop, and the remaining scripts don't run.
    await ScriptRunner.getInstance().enqueue(async () => {
      for (const text of texts) await this.#run(text);
    });
    return this.row;
  }

  async #run(text: string): Promise<void> {
    const { context, row } = this;
    const { resource, childName, childIndex, attribute } = context;
    // Looked up again for each script, because an earlier one may have changed the child rows.
    const item = childName ? row.getChildRow(childName, childIndex) : undefined;
    // A new builder for each script keeps the messages and the result of one from counting for the
    // next.
    const builder = new ScriptOutcomeBuilder(this.event);
    try {
      await ScriptRunner.getInstance().run(text, {
        context,
        row: new ScriptRowWrapper(row, context),
        childRow: item && childName ? new ScriptChildRowWrapper(item, resource, context, childName) : undefined,
        outcome: builder,
      });
    } catch (error) {
      // Execution continues below, so whatever the script put into its outcome before it failed is
      // still published.
      VKCoreLogger.getLogger().error(`A script for ${this.event} of ${resource} failed: `, error);
    }
    const outcome = builder.getScriptOutcome();
    // Messages that name no resource or attribute get those of the event. Values that the script
    // has set stay.
    for (const message of outcome.messages) {
      message.resource ??= resource;
      message.attribute ??= attribute;
    }
    // Must come before the throw below, or the messages of a failing script would never reach the
    // registry.
    FieldUpdateNotifierRegistry.getIntance().updateScriptOutcome(this.key, outcome);
    if (outcome.getResultAction() === Constants.OUTCOME_TYPE_FAILURE) {
      throw new ScriptError(VKCoreErrorCode.INVALID_REQUEST, await describeFailure(outcome));
    }
  }
}

/**
 * Returns the text that explains a failure to the user: the errors among the messages, or all messages if there are no
 * errors.
 */
async function describeFailure({ messages }: ScriptOutcome): Promise<string> {
  const errors = messages.filter(({ type }) => type === Constants.MESSAGE_TYPE_ERROR);
  const texts = await Promise.all((errors.length > 0 ? errors : messages).map(textOf));
  // The fallback applies when there are no messages, or when a single one has an empty text.
  return texts.join('\n') || 'A script reported a failure';
}

async function textOf({ message, resourceBundleKey }: ScriptMessage): Promise<string> {
  if (!resourceBundleKey) return message;
  try {
    return await (await TranslationService.getInstance()).translate(resourceBundleKey);
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to find the text "${resourceBundleKey}" of a script: `, error);
    // A missing translation must not hide the failure itself, so the user sees the message or at
    // least the key.
    return message || resourceBundleKey;
  }
}

export const ScriptProcessorFactory = {
  getScriptProcessor(
    key: string,
    row: Row,
    event: string,
    resource: string,
    attribute?: string,
    childIndex = -1,
    childName?: string,
    request?: unknown,
  ): ScriptProcessor {
    const context = Object.assign(new ScriptFieldContext(), {
      row,
      resource,
      attribute,
      childIndex,
      childName,
      routerState: request,
    });
    return new ScriptProcessor(key, row, event, context);
  },
} as const;
