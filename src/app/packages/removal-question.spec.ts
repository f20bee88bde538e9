/*
 * Compares the complete HTML of the question, which fixes its wording, the order of its lines and
 * the escaping of names.
 */
import { removalQuestion } from './removal-question';

const QUESTION = 'Are you sure you want to remove this package?';

// The repeated name counts as one client, hence 'has', and its `<` is escaped. Of seven names,
// five are listed and the other two counted.
it.each<[string, readonly string[], readonly string[], string]>([
  ['nothing', [], [], QUESTION],
  [
    'one client who has it twice',
    ['Tom <b', 'Tom <b'],
    [],
    `${QUESTION}<br/><b>Tom &lt;b</b> still has it and will keep it as it is.`,
  ],
  ['two', ['Ana', 'Tom'], [], `${QUESTION}<br/><b>Ana and Tom</b> still have it and will keep it as it is.`],
  [
    'many',
    ['A', 'B', 'C', 'D', 'E', 'F', 'G'],
    [],
    `${QUESTION}<br/><b>A, B, C, D, E and 2 more</b> still have it and will keep it as it is.`,
  ],
  [
    'classes',
    [],
    ['Spin', 'Yoga'],
    `${QUESTION}<br/>Classes that require it: <b>Spin and Yoga</b>. Choose another package there, or new clients can't book.`,
  ],
])(
  'the question before removing a package names its clients and classes: %s',
  (_, holders, classes, text) => {
    expect(removalQuestion('package', holders, classes)).toBe(text);
  },
);
