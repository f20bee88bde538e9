import { searchFormat } from '../../src/app/core/records/texts.ts';

/** Removes endings, so that "potatoes" finds "potato" and "cherry" finds "cherries". */
const stemOf = (word: string) => word.replace(/(ies|es|e|s|y)$/, '');

/** Other names of foods, and the names in the library. */
const OTHER_NAMES = new Map(
  [
    ['arugula', 'rocket'],
    ['beet', 'beetroot'],
    ['cantaloupe', 'melon'],
    ['capsicum', 'pepper'],
    ['eggplant', 'aubergine'],
    ['porridge', 'oatmeal'],
    ['rockmelon', 'melon'],
    ['shrimp', 'prawn'],
    ['wholewheat', 'wholemeal'],
    ['yogurt', 'yoghurt'],
    ['zucchini', 'courgette'],
  ].map(([other = '', name = '']) => [stemOf(other), name]),
);

const wordsOf = (text: string) =>
  searchFormat(text)
    .split(/[\s,]+/)
    .filter(Boolean);

/** Returns the foods whose names contain all the words, in any order. Those that begin with the first word come first. */
export function findFoods<T extends { readonly name: string }>(foods: readonly T[], searched: string): T[] {
  const words = wordsOf(searched).map((word) => OTHER_NAMES.get(stemOf(word)) ?? word);
  const [start = ''] = words.map(stemOf);
  const isFound = (name: string) => {
    const whole = searchFormat(name);
    return words.every(
      (word) => whole.includes(word) || wordsOf(name).some((other) => stemOf(other) === stemOf(word)),
    );
  };
  return foods
    .filter(({ name }) => isFound(name))
    .map((food) => ({ food, isLater: !searchFormat(food.name).startsWith(start) }))
    .sort((a, b) => Number(a.isLater) - Number(b.isLater) || a.food.name.localeCompare(b.food.name))
    .map(({ food }) => food);
}
