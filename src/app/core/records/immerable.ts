/** By this immer knows a class that it may copy. Its own export would bring all of immer into the first load. */
export const immerable: unique symbol = Symbol.for('immer-draftable') as never;
