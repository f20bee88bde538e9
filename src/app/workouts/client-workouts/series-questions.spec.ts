/*
 * Renders the two series questions for clients who lack a full name and checks the name used in
 * each. One client has just a first name and the other just an email address, so the expected
 * texts show which value stands in for the name.
 */
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { ClientModel } from '@core/people/client.model';
import { UpdateRecurringWorkout } from '../builder/update-recurring-workout/update-recurring-workout.component';
import { RemoveRecurringWorkout } from './remove-recurring-workout.component';

it.each<[string, Type<unknown>, object, string]>([
  ['updating', UpdateRecurringWorkout, { first: 'Ann', last: '' }, 'update this workout for Ann?'],
  [
    'removing',
    RemoveRecurringWorkout,
    { email: 'ann@example.com' },
    'remove this workout from ann@example.com?',
  ],
])(
  'the question before %s a plan names clients without a full name',
  async (_, component, client, question) => {
    // The test never answers the question, so an empty object can take the place of the modal.
    TestBed.configureTestingModule({ providers: [{ provide: IonModalToken, useValue: {} }] });
    const fixture = TestBed.createComponent(component);
    // `RemoveRecurringWorkout` requires both inputs, so they must be set before its template first
    // reads them.
    fixture.componentRef.setInput('workout', {});
    fixture.componentRef.setInput('client', new ClientModel(client));
    await fixture.whenStable();
    expect((fixture.nativeElement as HTMLElement).textContent).toContain(question);
  },
);
