// For tests, which start Node many times. Loads date-fns as CommonJS, as its ES modules take a second each time: Node reads
// the package file of 200 kB again for each of the 250 functions.
import { registerHooks } from 'node:module';

registerHooks({
  resolve: (name, context, next) =>
    next(name, name === 'date-fns' ? { ...context, conditions: ['node', 'require'] } : context),
});
