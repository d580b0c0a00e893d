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
   * Returns the record, which the scripts changed in place. Fails with a `ScriptError` when one of them says that it shall.
   * One that is faulty or runs out of time is logged, and the others run all the same: users go on with their work.
   */
  async process(): Promise<Row> {
    const { resource, childName } = this.context;
    const texts = await ScriptingMetaDataProvider.getInstance().fetchScripts(resource, this.event, childName);
    if (!texts?.length) return this.row;
    await ScriptRunner.getInstance().inTurn(async () => {
      for (const text of texts) await this.#run(text);
    });
    return this.row;
  }

  async #run(text: string): Promise<void> {
    const { context, row } = this;
    const { resource, childName, childIndex, attribute } = context;
    const item = childName ? row.getChildRow(childName, childIndex) : undefined;
    const builder = new ScriptOutcomeBuilder(this.event);
    try {
      await ScriptRunner.getInstance().run(text, {
        context,
        row: new ScriptRowWrapper(row, context),
        childRow: item && childName ? new ScriptChildRowWrapper(item, resource, context, childName) : undefined,
        outcome: builder,
      });
    } catch (error) {
      VKCoreLogger.getLogger().error(`A script for ${this.event} of ${resource} failed: `, error);
    }
    const outcome = builder.getScriptOutcome();
    for (const message of outcome.messages) {
      message.resource ??= resource;
      message.attribute ??= attribute;
    }
    FieldUpdateNotifierRegistry.getIntance().updateScriptOutcome(this.key, outcome);
    if (outcome.getResultAction() === Constants.OUTCOME_TYPE_FAILURE) {
      throw new ScriptError(VKCoreErrorCode.INVALID_REQUEST, await describeFailure(outcome));
    }
  }
}

/** What the user is to read of a failure: the errors among the messages, else all of them. */
async function describeFailure({ messages }: ScriptOutcome): Promise<string> {
  const errors = messages.filter(({ type }) => type === Constants.MESSAGE_TYPE_ERROR);
  const texts = await Promise.all((errors.length > 0 ? errors : messages).map(textOf));
  return texts.join('\n') || 'A script reported a failure';
}

async function textOf({ message, resourceBundleKey }: ScriptMessage): Promise<string> {
  if (!resourceBundleKey) return message;
  try {
    return await (await TranslationService.getInstance()).translate(resourceBundleKey);
  } catch (error) {
    VKCoreLogger.getLogger().error(`The text "${resourceBundleKey}" of a script is not there: `, error);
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
