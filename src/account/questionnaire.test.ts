import { expect, test } from 'vitest';
import { startService } from '../../service/testing.ts';
import { questionPrompt, registerWithAnswers } from './questionnaire.ts';

test.each([
  ['ENTERPRISE', 1, [1, 2, 3, 4, 5, 6]],
  ['EDUCATION', 0, [1, 2, 3, 4, 5]],
])('people in %s are asked questions with running numbers', (type, place, numbers) => {
  const asked = questionPrompt.filter(question => question.type === type || question.type === 'commons');
  expect(asked.map(({ id }) => id[place])).toEqual(numbers);
});

test('a text of the user goes out in the place of "其它", and a refused form stays as it was', async () => {
  const { server, data } = await startService();
  const user = { username: 'engineer', password: 'x', phoneNumber: '13900000002', registerToken: '' };
  const answers = [{ questionId: '1003', title: 'CAD', answer: ['CATIA', '其它'], other: 'Volmera' }];
  server.faults.push({ path: 'questionnaire', reply: { code: 500, message: '' }, times: 1 });
  expect(await registerWithAnswers(user, 'ENTERPRISE', answers)).toMatchObject({ code: 500 });
  expect(answers[0]?.answer).toEqual(['CATIA', '其它']);
  expect(await registerWithAnswers(user, 'ENTERPRISE', answers)).toMatchObject({ code: 200 });
  expect(data.answers.at(-1)).toMatchObject([{ questionId: '1003', answer: ['CATIA', 'Volmera'] }]);
});
