import type { ApplicationDefinition } from '../definition/applicationDefinition.ts';
import { Runtime } from '../runtime/runtime.ts';

interface Session {
  getAppDefinition(): Promise<ApplicationDefinition>;
  /** Resolves when it writes nothing more, and has given back what it replaced. */
  end(): Promise<void>;
}

class CurrentDemo {
  session: Session | undefined;
}

/** The demonstration that this run has built. One that an earlier run left on the device has no session. */
export const currentDemo = (): CurrentDemo => Runtime.current.get(CurrentDemo);
