/** Refers to an object of the script API by its number in the current run. `kind` determines its methods. */
export interface ObjectReference {
  readonly kind: number;
  readonly id: number;
}

export interface SandboxScript {
  readonly text: string;
  /** Names of the methods for each kind of object. */
  readonly kinds: readonly (readonly string[])[];
  /** Objects that the script can use, by name. */
  readonly objects: Readonly<Record<string, ObjectReference>>;
  /** The script can call the methods of this object like global functions. */
  readonly functions: ObjectReference;
}

/** A script's call to a method of an object. */
export interface SandboxCall {
  readonly id: number;
  readonly method: string;
  /** A list of `PassedValue`, as JSON. */
  readonly parameters: string;
}

export type PassedValue = { readonly value?: unknown } | { readonly object: number };

/** Result of a call: data, one or several objects, or an error message. */
export type CallAnswer =
  | { readonly value?: unknown }
  | { readonly object: ObjectReference }
  | { readonly objects: readonly ObjectReference[] }
  | { readonly error: string };

/** Answers a call with the JSON of a `CallAnswer`. Never rejects. */
export type AnswerCall = (call: SandboxCall) => Promise<string>;

/** Runs scripts, which can access only the objects that they are given. */
export interface Sandbox {
  /** Resolves when the script has ended. Rejects if it fails, or exceeds its time or memory. */
  run(script: SandboxScript, answer: AnswerCall): Promise<void>;
}

export const sandboxLimits = {
  /** Milliseconds that a script may run, not counting the time in which it waits for answers. */
  scriptTime: 2000,
  /** Milliseconds for the whole run, including the waiting time. */
  totalTime: 30_000,
  /** In pages of 64 KiB. */
  memory: { initial: 256, maximum: 512 },
  /** Characters that a script may pass to the page, which stores them outside the script's own memory. */
  passedCharacters: 32 * 1024 * 1024,
  /** Characters that each call counts for in addition to its parameters, since the page may store an object for it. */
  charactersPerCall: 1024,
} as const;
