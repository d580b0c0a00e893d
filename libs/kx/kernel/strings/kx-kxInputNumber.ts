/**
 * English labels for stepping a number up or down.
 */
export const strings = { increase: 'Increase', decrease: 'Decrease' };
