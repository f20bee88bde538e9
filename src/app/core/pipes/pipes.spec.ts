/*
 * Runs the pipes and directives in two ways. The date and letter pipes come straight from the
 * injector and are called as plain functions. The others depend on bindings, events or change
 * detection, so small host components use them in a template, and each test waits for `whenStable`
 * before it reads the page. Dates and prices also depend on the signals in `StateService`, which
 * the tests set directly.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { DateFormats } from '@core/constants/date-formats';
import { StateService } from '@core/state/state.service';
import { DateTimePipe } from './date-time.pipe';
import { ImgDefaultDirective } from './img-default.directive';
import { LetterPipe, LetterPipeConstants } from './letter.pipe';
import { LimitToDirective } from './limit-to.directive';
import { PlainDirective } from './plain.directive';
import { PricePipe } from './price.pipe';
import { SafeUrlPipe } from './safe-url.pipe';
import { SafePipe } from './safe.pipe';

/**
 * Repeats the pipe's own placeholder, which isn't exported, so a change there must be made here
 * too.
 */
const NO_DATE = '____, __ ____ ____';
const TIME = 'yyyy-MM-dd HH:mm:ss';

describe('pipes', () => {
  afterEach(() => localStorage.clear());

  it('formats dates in each named format', () => {
    const pipe = TestBed.inject(DateTimePipe);
    const time = '2024-03-05 09:05:00';
    expect(pipe.transform('2024-03-05', DateFormats.FULL_DATE_PIPE)).toBe('05 March, Tuesday');
    expect(pipe.transform(time, DateFormats.HOUR_MIN_12H, TIME)).toBe('9:05 AM');
    expect(pipe.transform('2024-03-05', DateFormats.SHORT_DAY_MONTH)).toBe('05 Mar');
    expect(pipe.transform('2024-03-05', DateFormats.EVENT_DATE)).toBe('Tuesday, 05 March 2024');
    expect(pipe.transform(time, DateFormats.START_TIME_DETAILS, TIME)).toBe('9:05 AM | 05 March, Tuesday');
    expect(pipe.transform(time, DateFormats.START_TIME_DETAILS, TIME, 'Studio')).toBe(
      '9:05 AM | Studio | 05 March, Tuesday',
    );
    // An empty value must give the placeholder with every preset. The 6 is the number of presets,
    // so adding one to `DateFormats` means raising it.
    expect(Object.values(DateFormats).map((preset) => pipe.transform('', preset))).toEqual(
      Array(6).fill(NO_DATE),
    );
  });

  it('formats dates as the business does', () => {
    const pipe = TestBed.inject(DateTimePipe);
    const { dateFormat } = TestBed.inject(StateService).globalState;
    const texts = [undefined, 'DD/MM/YYYY', 'YYYY-MM-DD'].map((format) => {
      dateFormat.set(format);
      return pipe.transform('2024-03-05', DateFormats.TRAINER_FORMAT);
    });
    // The first and last texts are equal because a business without a format gets year, month and
    // day.
    expect(texts).toEqual(['2024-03-05', '05/03/2024', '2024-03-05']);
  });

  it("formats amounts in the business's currency, even after it changes", async () => {
    @Component({ imports: [PricePipe], template: '{{ 1234.5 | price }}' })
    class Page {}
    const page = TestBed.createComponent(Page);
    const texts = [];
    // Only the sign changes between rounds, while the amount stays 1234.5. A pure pipe would see
    // the same argument and keep its first result, '1,234.50'.
    for (const sign of [undefined, '£', '$']) {
      TestBed.inject(StateService).globalState.currencySign.set(sign);
      await page.whenStable();
      texts.push(page.nativeElement.textContent);
    }
    expect(texts).toEqual(['1,234.50', '£1,234.50', '$1,234.50']);
  });

  it('capitalises a word, and removes "ly"', () => {
    const pipe = TestBed.inject(LetterPipe);
    const { CAPITAL_FIRT_LETTER, REMOVE_SUFFIX_LY } = LetterPipeConstants;
    expect(pipe.transform('weekly', CAPITAL_FIRT_LETTER)).toBe('Weekly');
    expect(['daily', 'fortnightly'].map((text) => pipe.transform(text, REMOVE_SUFFIX_LY))).toEqual([
      'day',
      'fortnight',
    ]);
  });

  it('only allows clean HTML and web addresses in the page', async () => {
    @Component({
      imports: [PlainDirective, SafePipe, SafeUrlPipe],
      template: `<p [innerHTML]="text | safe"></p>
        <h2 [plain]="'O&amp;#39;Neil <b>B</b>' + text"></h2>
        <iframe [src]="'https://a.com/v' | safeUrl"></iframe
        ><iframe [src]="'javascript:a()' | safeUrl"></iframe>`,
    })
    class Page {
      readonly text = '<b style="color: red" onclick="a()">A</b>';
    }
    const fixture = TestBed.createComponent(Page);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    // The colour survives the cleaning, but the click handler doesn't.
    expect(page.querySelector('p')?.innerHTML).toBe('<b style="color: red">A</b>');
    // The template compiler decodes `&amp;` once, so the directive receives `O&#39;Neil`. It shows
    // that entity as an apostrophe but the tags as typed, which is why the heading has text and no
    // child elements.
    const name = page.querySelector('h2');
    expect([name?.textContent, name?.childElementCount]).toEqual([
      `O'Neil <b>B</b>${fixture.componentInstance.text}`,
      0,
    ]);
    // The second address doesn't start with http or https, so the pipe replaces it with the blank
    // page.
    expect([...page.querySelectorAll('iframe')].map(({ src }) => src)).toEqual([
      'https://a.com/v',
      'about:blank',
    ]);
  });

  it("shows the default picture if an image can't be loaded", async () => {
    @Component({
      imports: [ImgDefaultDirective],
      template: `<img
        alt=""
        class="photo"
        [src]="photo()"
        default="assets/img/avatar.svg"
        (triggerError)="failed()"
      />`,
    })
    class Page {
      readonly photo = signal('http://a.com/gone.png');
      readonly failed = vi.fn();
    }
    const fixture = TestBed.createComponent(Page);
    await fixture.whenStable();
    const image: HTMLImageElement = fixture.nativeElement.querySelector('img');
    expect(image.src).toBe('http://a.com/gone.png');
    // Plays the browser's part when a picture can't be loaded. It reads the attribute because the
    // `src` property would return the default picture's address in full, with the page's origin.
    const fail = async () => {
      image.dispatchEvent(new Event('error'));
      await fixture.whenStable();
      return image.getAttribute('src');
    };
    // The second failure is that of the default picture itself. `shown` already holds its address,
    // so the page stays the same and no loop starts, but the parent is told again.
    expect([await fail(), await fail()]).toEqual(['assets/img/avatar.svg', 'assets/img/avatar.svg']);
    expect(fixture.componentInstance.failed).toHaveBeenCalledTimes(2);

    // The new address must replace the default picture that `onError` set by hand. The class for a
    // loaded image is added next to the static one.
    fixture.componentInstance.photo.set('http://a.com/new.png');
    image.dispatchEvent(new Event('load'));
    await fixture.whenStable();
    expect([image.src, image.className]).toEqual(['http://a.com/new.png', 'photo image-loaded']);
  });

  it('stops typing only at the limit', async () => {
    @Component({ imports: [LimitToDirective], template: `<textarea limit-to="5"></textarea>` })
    class Page {}
    const fixture = TestBed.createComponent(Page);
    await fixture.whenStable();
    const field: HTMLTextAreaElement = fixture.nativeElement.querySelector('textarea');
    // `dispatchEvent` returns false if a listener cancelled the event, which is how the directive
    // blocks a key.
    const isAllowed = (value: string, inputType: string) => {
      field.value = value;
      return field.dispatchEvent(
        new InputEvent('beforeinput', { inputType, cancelable: true, bubbles: true }),
      );
    };
    expect(isAllowed('1234', 'insertText')).toBe(true);
    expect(isAllowed('12345', 'insertText')).toBe(false);
    expect(isAllowed('12345', 'deleteContentBackward')).toBe(true);
    expect(isAllowed('12345', 'insertFromPaste')).toBe(true);
    // Seven characters are already past the limit of 5. The directive blocks typing only at
    // exactly 5, so a longer text stays editable.
    expect(isAllowed('1234567', 'insertText')).toBe(true);

    field.value = '12345';
    // Without `cancelable`, the directive can't block this event. It remembers '12345' instead,
    // and writes it back when the input event finds six characters.
    field.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertCompositionText', bubbles: true }));
    field.value = '123456';
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    expect(field.value).toBe('12345');
  });
});
