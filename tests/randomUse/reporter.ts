import type { Reporter, TestCase } from 'vitest/node';

/** Tells of each visit when it ends: a run takes long, and its findings can be looked into meanwhile. */
export class VisitReporter implements Reporter {
  #count = 0;
  #failed = 0;

  onTestCaseResult(visit: TestCase): void {
    const { state, errors = [] } = visit.result();
    this.#count++;
    if (state === 'failed') this.#failed++;
    process.stdout.write(`${state === 'failed' ? 'FAILED' : 'held  '}  ${visit.name}\n`);
    for (const { message } of errors) process.stdout.write(`${message.replace(/^/gm, '  ')}\n\n`);
  }

  onTestRunEnd(_modules: unknown, errors: readonly { readonly message?: string }[]): void {
    for (const { message } of errors) process.stdout.write(`${message}\n`);
    process.stdout.write(`${this.#count} visits, ${this.#failed} of them with findings\n`);
  }
}
