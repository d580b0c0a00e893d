import type { Reporter, TestCase } from 'vitest/node';

/** Prints each visit when it ends. A run takes long, so its findings can be examined in the meantime. */
export class VisitReporter implements Reporter {
  #count = 0;
  #failed = 0;

  onTestCaseResult(visit: TestCase): void {
    const { state, errors = [] } = visit.result();
    this.#count++;
    if (state === 'failed') this.#failed++;
    process.stdout.write(`${state === 'failed' ? 'FAILED' : 'passed'}  ${visit.name}\n`);
    for (const { message } of errors) process.stdout.write(`${message.replace(/^/gm, '  ')}\n\n`);
  }

  onTestRunEnd(_modules: unknown, errors: readonly { readonly message?: string }[]): void {
    for (const { message } of errors) process.stdout.write(`${message}\n`);
    process.stdout.write(`${this.#count} visits, ${this.#failed} with findings\n`);
  }
}
