import type { ApplicationDefinition } from '../definition/applicationDefinition.ts';
import { Runtime } from '../runtime/runtime.ts';

interface Session {
  getAppDefinition(): Promise<ApplicationDefinition>;
  /** Restores what it replaced. */
  end(): void;
}

class CurrentDemo {
  session: Session | undefined;
}

/** The demonstration that this run has built. One that an earlier run left on the device has no session. */
export const currentDemo = (): CurrentDemo => Runtime.current.get(CurrentDemo);
