import { expect, test } from 'vitest';
import {
  answerList,
  answerOther,
  answerWith,
  isAnswered,
  type Questionnaire,
  questionsFor,
  type WorkState,
} from './questionnaire.ts';

const begin = (profession: WorkState): Questionnaire => ({ profession, answers: [] });

function question(id: string) {
  const found = questionsFor('ENTERPRISE').find(({ questionId }) => questionId === id);
  if (!found) throw new Error(id);
  return found;
}

test.each([
  ['ENTERPRISE', 1, [1, 2, 3, 4, 5, 6]],
  ['EDUCATION', 0, [1, 2, 3, 4, 5]],
] as const)('people in %s are asked questions with running numbers', (type, place, numbers) => {
  expect(questionsFor(type).map(({ id }) => id[place])).toEqual(numbers);
});

test.each([
  // The question, what is tapped one after the other, what is sent.
  ['1002', ['汽车', '船舶', '核电', '模具'], ['汽车', '船舶', '核电']],
  ['1002', ['汽车', '船舶', '核电', '船舶', '模具'], ['汽车', '核电', '模具']],
  ['1003', ['CATIA', 'Rhino'], ['Rhino']],
  ['1003', ['其它', '=Volmera'], ['Volmera']],
  ['1003', ['其它', '=Volmera', 'CATIA', '其它'], ['']],
])('question %s takes %o as %o', (id, taps, sent) => {
  const form = taps.reduce(
    (form, tap) =>
      tap.startsWith('=')
        ? answerOther(form, question(id), tap.slice(1))
        : answerWith(form, question(id), tap),
    begin('ENTERPRISE'),
  );
  expect(answerList(form)).toMatchObject([{ questionId: id, answer: sent }]);
});

test('it is filled in when every question has an answer, and "其它" a text', () => {
  let form = begin('EDUCATION');
  for (const each of questionsFor('EDUCATION').toReversed()) {
    expect(isAnswered(form)).toBe(false);
    form = answerWith(form, each, each.option.at(-1) ?? '清华大学');
  }
  expect(isAnswered(form)).toBe(false);
  for (const id of ['1007', '1008', '1009'])
    for (const each of questionsFor('EDUCATION'))
      if (each.questionId === id) form = answerOther(form, each, '别的');
  expect(isAnswered(form)).toBe(true);
  expect(answerList(form).map(({ questionId }) => questionId)).toEqual([
    '1009',
    '1008',
    '1007',
    '1006',
    '1005',
  ]);
});
