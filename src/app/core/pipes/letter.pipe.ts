/*
 * Changes a word by the given mode, and returns it as it is without a known mode.
 */
import { Injectable, Pipe, type PipeTransform } from '@angular/core';

export class LetterPipeConstants {
  static readonly CAPITAL_FIRT_LETTER = 'capital_firt_letter';
  static readonly REMOVE_SUFFIX_LY = 'remove_suffix_ly';
}

@Pipe({ name: 'letter' })
@Injectable({ providedIn: 'root' })
export class LetterPipe implements PipeTransform {
  transform<T extends string | null | undefined>(text: T, mode?: string): T | string {
    if (!text) return text;
    if (mode === LetterPipeConstants.CAPITAL_FIRT_LETTER) return text.charAt(0).toUpperCase() + text.slice(1);
    // Cutting two letters turns 'weekly' into 'week', but would turn 'daily' into 'dai'.
    if (mode === LetterPipeConstants.REMOVE_SUFFIX_LY) return text === 'daily' ? 'day' : text.slice(0, -2);
    return text;
  }
}
