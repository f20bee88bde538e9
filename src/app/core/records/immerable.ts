/**
 * Marks a class that immer can copy. Importing immer's own symbol would add all of immer to the initial
 * download.
 */
export const immerable: unique symbol = Symbol.for('immer-draftable') as never;
