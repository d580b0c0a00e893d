/** What callbacks learn of an input or a commit. */
export interface ValueUpdateDetail<Value> {
  readonly previousValue?: Value | undefined;
  readonly value?: Value | undefined;
}
