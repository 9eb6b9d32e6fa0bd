import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { form } from '@angular/forms/signals';
import { expect, it } from 'vitest';
import { addPublicationValidationRules } from './publication-rules';

const good = { preTitle: 'RH!', title: 'Oi!', text: '<p>Olá</p>' };

it.each([
  [{}, true],
  [{ preTitle: 'RH' }, false],
  [{ preTitle: 'a'.repeat(100), title: 'a'.repeat(500) }, true],
  [{ preTitle: 'a'.repeat(101) }, false],
  [{ title: 'a'.repeat(501) }, false],
  [{ text: '<p><b>Oi</b></p>' }, false],
  [{ text: '<p><img src="https://example.com/a.jpg"></p>' }, true],
  [{ text: '<iframe src="https://player.example.org/1"></iframe>' }, true],
])('a publication with the changed fields %j is valid: %s', (change, expected) => {
  const publication = TestBed.runInInjectionContext(() =>
    form(signal({ ...good, ...change }), ({ preTitle, title, text }) =>
      addPublicationValidationRules({ preTitle, title, text }),
    ),
  );
  expect(publication().valid()).toBe(expected);
});
