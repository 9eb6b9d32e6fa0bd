import { expect, it } from 'vitest';
import type { TaskStatus } from './records';
import { stepsOf } from './workflow';

const ASKS = 1;
const DOES = 2;

it.each<[TaskStatus, number, number, string[]]>([
  ['OPEN', DOES, ASKS, ['Iniciar']],
  ['OPEN', ASKS, DOES, []],
  ['INPROGRESS', DOES, ASKS, ['Finalizar']],
  ['FINISHED', ASKS, DOES, ['Reabrir', 'Encerrar']],
  ['FINISHED', DOES, ASKS, []],
  ['FINISHED', ASKS, ASKS, ['Reabrir', 'Encerrar']],
  ['CLOSED', ASKS, ASKS, []],
])('%s: user %i beside user %i may %j', (status, user, other, expected) => {
  const both = user === other;
  const task = {
    id: 1,
    status,
    createdBy: { id: ASKS },
    assignedTo: { id: both ? ASKS : DOES },
  };
  expect(stepsOf(task, user).map(({ text }) => text)).toEqual(expected);
  expect(stepsOf(task, undefined)).toEqual([]);
});
