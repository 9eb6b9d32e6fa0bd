import { expect, it } from 'vitest';
import type { TaskStatus } from './records';
import { listAllowedStatusChanges } from './workflow';

const REQUESTER = { id: 1 };
const ASSIGNEE = { id: 2 };

const tasks = {
  'the requester': { userId: 1, createdBy: REQUESTER, assignedTo: ASSIGNEE },
  'the assignee': { userId: 2, createdBy: REQUESTER, assignedTo: ASSIGNEE },
  'a requester who is also the assignee': { userId: 1, createdBy: REQUESTER, assignedTo: REQUESTER },
};

it.each<[keyof typeof tasks, TaskStatus, string[]]>([
  ['the assignee', 'OPEN', ['Iniciar']],
  ['the requester', 'OPEN', []],
  ['the assignee', 'INPROGRESS', ['Finalizar']],
  ['the requester', 'FINISHED', ['Reabrir', 'Encerrar']],
  ['the assignee', 'FINISHED', []],
  ['a requester who is also the assignee', 'FINISHED', ['Reabrir', 'Encerrar']],
  ['a requester who is also the assignee', 'CLOSED', []],
])('%s of a task with the status %s can press the buttons %j', (role, status, expected) => {
  const { userId, ...people } = tasks[role];
  const task = { id: 1, status, ...people };
  expect(listAllowedStatusChanges(task, userId).map(({ text }) => text)).toEqual(expected);
  expect(listAllowedStatusChanges(task, undefined)).toEqual([]);
});
