/** An object of the script API, by its number in one run. `kind` says which methods it has. */
export interface ObjectReference {
  readonly kind: number;
  readonly id: number;
}

export interface SandboxScript {
  readonly text: string;
  /** The names of the methods of each kind of object. */
  readonly kinds: readonly (readonly string[])[];
  /** The objects that the script finds under these names. */
  readonly objects: Readonly<Record<string, ObjectReference>>;
  /** The methods of this object are functions for the script. */
  readonly functions: ObjectReference;
}

/** What the script wants of an object. */
export interface SandboxCall {
  readonly id: number;
  readonly method: string;
  /** JSON: a list of `PassedValue`. */
  readonly parameters: string;
}

export type PassedValue = { readonly value?: unknown } | { readonly object: number };

/** What a call returns: data, one or several objects, or why it failed. */
export type CallAnswer =
  | { readonly value?: unknown }
  | { readonly object: ObjectReference }
  | { readonly objects: readonly ObjectReference[] }
  | { readonly error: string };

/** Answers a call by the JSON of a `CallAnswer`, and never rejects. */
export type AnswerCall = (call: SandboxCall) => Promise<string>;

/** Where scripts run: they reach nothing but what they are given. */
export interface Sandbox {
  /** Resolves when the script has ended. Rejects when it failed or took more time or memory than it may. */
  run(script: SandboxScript, answer: AnswerCall): Promise<void>;
}

export const sandboxLimits = {
  /** Milliseconds that a script may work, not counting those in which it waits for an answer. */
  working: 2000,
  /** Milliseconds for the whole run. */
  running: 30_000,
  /** In pages of 64 KiB. */
  memory: { initial: 256, maximum: 512 },
  /** Characters that a script may hand to the page, which keeps them outside the script's own memory. */
  passed: 32 * 1024 * 1024,
  /** What a call counts for beside its parameters, since the page may keep an object for it. */
  call: 1024,
} as const;
