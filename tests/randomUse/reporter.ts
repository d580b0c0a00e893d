import type { Reporter, TestCase, TestModule } from 'vitest/node';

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

  onTestRunEnd(modules: readonly TestModule[], errors: readonly { readonly message?: string }[]): void {
    // Without the errors of modules, a visit that can't even start would look like a run without findings.
    const all = [...modules.flatMap((module) => module.errors()), ...errors];
    for (const { message } of all) process.stdout.write(`${message}\n`);
    process.stdout.write(`${this.#count} visits, ${this.#failed} with findings\n`);
  }
}
