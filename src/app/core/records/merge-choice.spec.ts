/*
 * Checks the merge of two people's edits to a list of names, with rows that give the chosen, seen,
 * present and merged lists.
 */
import { mergeChoice } from './merge-choice';

it.each([
  ['nobody else has changed it', ['ann', 'eve'], ['ann', 'ben'], ['ann', 'ben'], ['ann', 'eve']],
  ['others have added somebody', ['ann'], ['ann'], ['ann', 'cat'], ['ann', 'cat']],
  ['others have removed somebody', ['ann', 'ben'], ['ann', 'ben'], ['ann'], ['ann']],
  ['both have removed the same person', ['ann'], ['ann', 'ben'], ['ann'], ['ann']],
  ['both have added the same person', ['ann', 'cat'], ['ann'], ['ann', 'cat'], ['ann', 'cat']],
])("keeps everybody's changes to a selection if %s", (_, chosen, seen, present, merged) => {
  // In the first row, ben was seen but isn't chosen, so he goes, while eve is new and stays.
  expect(mergeChoice(chosen, seen, present)).toEqual(merged);
});
