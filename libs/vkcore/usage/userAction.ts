import dayjs from 'dayjs';
import { isOffline } from '../device/deviceInfoProvider.ts';

/** A gesture of the user, for the user action log. */
export class UserAction {
  /** A `UserActionType`, or one of the application's own types. */
  type = '';
  /** Local time, such as "12/19/2026 2:36:17 pm". */
  timestamp = '';
  objectName: string | undefined;
  isOffline = '';
  [property: string]: unknown;

  static builder(type: string): UserActionBuilder {
    return new UserActionBuilder(type);
  }
}

export class UserActionBuilder {
  readonly #type: string;
  readonly #properties: Record<string, unknown> = {};
  #objectName: string | undefined;

  constructor(type: string) {
    this.#type = type;
  }

  setObjectName(name: string | undefined): this {
    this.#objectName = name;
    return this;
  }

  /** Replaces a member of the action if it has the same name. */
  setProperty(key: string, value: unknown): this {
    this.#properties[key] = value;
    return this;
  }

  build(): UserAction {
    return Object.assign(new UserAction(), {
      type: this.#type,
      timestamp: dayjs().format('MM/DD/YYYY h:mm:ss a'),
      objectName: this.#objectName,
      isOffline: String(isOffline()),
      ...this.#properties,
    });
  }
}
