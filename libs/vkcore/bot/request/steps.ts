import type { BotQueryResult } from '../contract/botQueryResult.ts';

/** One of several ways to answer a sentence. Undefined if it isn't meant in this way. */
export type Step<Task extends readonly unknown[]> = (
  ...task: Task
) => BotQueryResult | undefined | Promise<BotQueryResult | undefined>;

/** Takes the steps in order until one of them gives an answer. */
export async function takeSteps<Task extends readonly unknown[]>(
  steps: readonly Step<Task>[],
  ...task: Task
): Promise<BotQueryResult | undefined> {
  for (const step of steps) {
    const answer = await step(...task);
    if (answer) return answer;
  }
  return undefined;
}
