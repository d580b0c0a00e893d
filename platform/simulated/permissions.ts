import type { PermissionName, PermissionState, Permissions } from '../permissions.ts';
import { perform } from './perform.ts';
import type { Run } from './run.ts';

/** The user's decisions. At first, nothing is decided, and the user grants whatever the app asks for. */
export class PermissionsControl {
  readonly #states = new Map<PermissionName, PermissionState>();
  readonly #answers = new Map<PermissionName, PermissionState>();

  get(name: PermissionName): PermissionState {
    return this.#states.get(name) ?? 'prompt';
  }

  /** Sets a permission as if the user had changed it in the phone's settings. */
  set(name: PermissionName, state: PermissionState): void {
    this.#states.set(name, state);
  }

  /** Sets the user's answer for when the app asks. */
  answer(name: PermissionName, state: PermissionState): void {
    this.#answers.set(name, state);
  }

  ask(name: PermissionName): PermissionState {
    if (this.get(name) === 'prompt') this.set(name, this.#answers.get(name) ?? 'granted');
    return this.get(name);
  }
}

export class SimulatedPermissions implements Permissions {
  constructor(
    private readonly control: PermissionsControl,
    private readonly run: Run,
  ) {}

  check(name: PermissionName): Promise<PermissionState> {
    return perform(this.run, () => this.control.get(name));
  }

  request(name: PermissionName): Promise<PermissionState> {
    return perform(this.run, () => this.control.ask(name));
  }
}
