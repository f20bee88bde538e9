// For tests, which start Node again and again. As modules, date-fns costs a second each time: Node
// reads its package file, of 200 kB, anew for each of its 250 functions.
import { registerHooks } from 'node:module';

registerHooks({
  resolve: (name, context, next) =>
    next(name, name === 'date-fns' ? { ...context, conditions: ['node', 'require'] } : context),
});
