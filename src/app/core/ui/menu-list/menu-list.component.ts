import { NgTemplateOutlet } from '@angular/common';
import { Component, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronDown, chevronForward, chevronUp } from 'ionicons/icons';

addIcons({ chevronDown, chevronForward, chevronUp });

export interface MenuEntry {
  readonly label: string;
  /** Shown below the label. */
  readonly text?: string;
  /** Not used for the entries of a group. */
  readonly icon?: string;
  /** The background of the icon. Each type of thing has the same one throughout the app. */
  readonly tint?: 'blue' | 'green' | 'yellow' | 'purple' | 'orange';
  readonly isShown?: boolean;
  /** Whether it does something immediately instead of opening a page. */
  readonly isAction?: boolean;
  readonly open?: () => unknown;
  /** Makes this a group: a tap shows or hides these entries below it. */
  readonly entries?: readonly MenuEntry[];
}

/**
 * The menu of a page such as the settings. Each entry has an icon, and opens a page or a group of further entries, or
 * does something immediately.
 */
@Component({
  selector: 'app-menu-list',
  imports: [IonIcon, NgTemplateOutlet],
  template: `
    @for (entry of entries(); track entry.label) {
      @if (entry.isShown !== false) {
        @if (entry.entries; as group) {
          @let isOpen = opened().has(entry.label);
          <button type="button" class="row menu" [attr.aria-expanded]="isOpen" (click)="toggle(entry.label)">
            <ng-container [ngTemplateOutlet]="words" [ngTemplateOutletContext]="{ $implicit: entry }" />
            <ion-icon class="row-icon" [name]="isOpen ? 'chevron-up' : 'chevron-down'" />
          </button>
          @if (isOpen) {
            @for (part of group; track part.label) {
              <button type="button" class="row part" (click)="part.open?.()">
                <span class="row-body">{{ part.label }}</span>
                <ion-icon class="row-icon" name="chevron-forward" />
              </button>
            }
          }
        } @else {
          <button type="button" class="row menu" [class.act]="entry.isAction" (click)="entry.open?.()">
            <ng-container [ngTemplateOutlet]="words" [ngTemplateOutletContext]="{ $implicit: entry }" />
            @if (!entry.isAction) {
              <ion-icon class="row-icon" name="chevron-forward" />
            }
          </button>
        }
      }
    }

    <ng-template #words let-entry>
      <span class="tile" [class]="entry.tint"><ion-icon [name]="entry.icon" /></span>
      <span class="row-body">
        <span class="row-title">{{ entry.label }}</span>
        @if (entry.text) {
          <span class="row-text">{{ entry.text }}</span>
        }
      </span>
    </ng-template>
  `,
  host: { class: 'rows' },
  styles: `
    :host {
      display: block;
    }

    .part {
      min-height: 46px;
      padding-left: 68px;
      font: 400 16px/22px var(--ion-font-family);
    }

    .menu + .part::before,
    .menu:not(.act) + .act::before {
      content: none;
    }

    .menu:not(.act) + .act {
      margin-top: 12px;
    }
  `,
})
export class MenuListComponent {
  readonly entries = input.required<readonly MenuEntry[]>();
  protected readonly opened = signal<ReadonlySet<string>>(new Set());

  protected toggle(group: string): void {
    this.opened.update((opened) => {
      const next = new Set(opened);
      if (!next.delete(group)) next.add(group);
      return next;
    });
  }
}
