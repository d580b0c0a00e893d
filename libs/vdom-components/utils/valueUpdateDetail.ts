/** Argument of input and commit callbacks. */
export interface ValueUpdateDetail<Value> {
  readonly previousValue?: Value | undefined;
  readonly value?: Value | undefined;
}
