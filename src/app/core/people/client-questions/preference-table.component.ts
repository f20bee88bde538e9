/*
 * Draws a table of check boxes with one row per entry of `PREFERENCE_ROWS` and one column per way
 * of contact. The boxes show what `flags` holds, and the component keeps no state of its own. A
 * tick goes through `set`, which puts a new object in the model, and the parent receives it
 * through the two-way binding.
 */
import { Component, input, model } from '@angular/core';
import {
  type CommunicationPreferences,
  PREFERENCE_ROWS,
  type PreferenceFlag,
} from './communication-preferences';

/** The check boxes for which messages a client accepts by email and text message. */
@Component({
  selector: 'app-preference-table',
  template: `
    <table>
      <thead>
        <tr>
          @for (way of ways; track way) {
            <th scope="col">{{ way }}</th>
          }
          <td></td>
        </tr>
      </thead>
      <tbody>
        @for (row of rows; track row.title) {
          <tr>
            @for (flag of row.flags; track flag) {
              <td>
                <label>
                  <input
                    #box
                    type="checkbox"
                    [attr.aria-label]="row.title + ': ' + ways[$index]"
                    [checked]="flags()[flag]"
                    [disabled]="disabled()"
                    (change)="set(flag, box.checked)"
                  />
                </label>
              </td>
            }
            <th scope="row">{{ row.title }}</th>
          </tr>
        }
      </tbody>
    </table>
  `,
  styles: `
    :host {
      display: block;
    }

    table {
      width: 100%;
      border-collapse: collapse;
    }

    th,
    td {
      padding: 0;
      text-align: left;
    }

    [scope='col'] {
      width: 44px;
      padding-right: 8px;
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    [scope='col'] + [scope='col'] {
      width: 40px;
    }

    [scope='row'] {
      padding-block: 5px;
      font: 400 16px/22px var(--ion-font-family);
      hyphens: auto;
      overflow-wrap: anywhere;
    }

    label {
      display: flex;
      align-items: center;
      width: 44px;
      min-height: 48px;
      cursor: pointer;
    }
  `,
})
export class PreferenceTableComponent {
  readonly flags = model.required<CommunicationPreferences>();
  readonly disabled = input(false);
  protected readonly rows = PREFERENCE_ROWS;
  /**
   * Must be in the same order as the flags in each row, because the template pairs them by
   * position: the flag at index 1 is labelled with the row's title and "Text".
   */
  protected readonly ways = ['Email', 'Text'];

  protected set(flag: PreferenceFlag, isOn: boolean): void {
    // Copies the object instead of changing it, as a signal only notifies when it gets a different
    // reference. The other flags keep their values.
    this.flags.update((flags) => ({ ...flags, [flag]: isOn }));
  }
}
