import type { ApplicationDefinition } from '../definition/applicationDefinition.ts';
import { Runtime } from '../runtime/runtime.ts';

interface Session {
  getAppDefinition(): Promise<ApplicationDefinition>;
  /** Restores what the demonstration replaced. */
  end(): void;
}

class CurrentDemo {
  session: Session | undefined;
}

/** Returns the demonstration that this run has started. It has no session if an earlier run started it. */
export const currentDemo = (): CurrentDemo => Runtime.current.get(CurrentDemo);
