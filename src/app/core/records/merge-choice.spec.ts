import { mergeChoice } from './merge-choice';

it.each([
  ['nothing has happened', ['ann', 'eve'], ['ann', 'ben'], ['ann', 'ben'], ['ann', 'eve']],
  ['somebody has come', ['ann'], ['ann'], ['ann', 'cat'], ['ann', 'cat']],
  ['somebody has gone', ['ann', 'ben'], ['ann', 'ben'], ['ann'], ['ann']],
  ['who was taken off has gone by themselves', ['ann'], ['ann', 'ben'], ['ann'], ['ann']],
  ['who was added has come by themselves', ['ann', 'cat'], ['ann'], ['ann', 'cat'], ['ann', 'cat']],
])('keeps both changes when %s', (_, chosen, seen, present, merged) => {
  expect(mergeChoice(chosen, seen, present)).toEqual(merged);
});
