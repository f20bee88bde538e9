/*
 * Expands a compact text table into country records once, when the module loads, and sorts them by
 * English name. Names and currency signs come from the runtime's `Intl` data, so the table holds
 * codes only. Lookups by id scan the finished list. Signs are worked out on first use and kept in
 * a map that single prices and the full list of signs share.
 */
import { CountryModel } from '../../src/app/core/constants/country.constants.ts';
import { UserConstants } from '../../src/app/core/constants/user.constants.ts';

/** ISO code, ISO number (which is the id), dialling code, currency. */
const TABLE = `
AD 20 376 EUR;AE 784 971 AED;AF 4 93 AFN;AG 28 1268 XCD;AL 8 355 ALL;AM 51 374 AMD;AO 24 244 AOA
AR 32 54 ARS;AT 40 43 EUR;AU 36 61 AUD;AW 533 297 AWG;AZ 31 994 AZN;BA 70 387 BAM;BB 52 1246 BBD
BD 50 880 BDT;BE 56 32 EUR;BF 854 226 XOF;BG 100 359 EUR;BH 48 973 BHD;BI 108 257 BIF;BJ 204 229 XOF
BM 60 1441 BMD;BN 96 673 BND;BO 68 591 BOB;BR 76 55 BRL;BS 44 1242 BSD;BT 64 975 BTN;BW 72 267 BWP
BY 112 375 BYN;BZ 84 501 BZD;CA 124 1 CAD;CD 180 243 CDF;CF 140 236 XAF;CG 178 242 XAF;CH 756 41 CHF
CI 384 225 XOF;CL 152 56 CLP;CM 120 237 XAF;CN 156 86 CNY;CO 170 57 COP;CR 188 506 CRC;CU 192 53 CUP
CV 132 238 CVE;CW 531 599 ANG;CY 196 357 EUR;CZ 203 420 CZK;DE 276 49 EUR;DJ 262 253 DJF
DK 208 45 DKK;DM 212 1767 XCD;DO 214 1 DOP;DZ 12 213 DZD;EC 218 593 USD;EE 233 372 EUR;EG 818 20 EGP
ER 232 291 ERN;ES 724 34 EUR;ET 231 251 ETB;FI 246 358 EUR;FJ 242 679 FJD;FM 583 691 USD;FO 234 298 DKK
FR 250 33 EUR;GA 266 241 XAF;GB 826 44 GBP;GD 308 1473 XCD;GE 268 995 GEL;GG 831 44 GBP
GH 288 233 GHS;GI 292 350 GIP;GL 304 299 DKK;GM 270 220 GMD;GN 324 224 GNF;GQ 226 240 XAF
GR 300 30 EUR;GT 320 502 GTQ;GU 316 1671 USD;GW 624 245 XOF;GY 328 592 GYD;HK 344 852 HKD
HN 340 504 HNL;HR 191 385 EUR;HT 332 509 HTG;HU 348 36 HUF;ID 360 62 IDR;IE 372 353 EUR
IL 376 972 ILS;IM 833 44 GBP;IN 356 91 INR;IQ 368 964 IQD;IR 364 98 IRR;IS 352 354 ISK;IT 380 39 EUR
JE 832 44 GBP;JM 388 1876 JMD;JO 400 962 JOD;JP 392 81 JPY;KE 404 254 KES;KG 417 996 KGS
KH 116 855 KHR;KI 296 686 AUD;KM 174 269 KMF;KN 659 1869 XCD;KP 408 850 KPW;KR 410 82 KRW
KW 414 965 KWD;KY 136 1345 KYD;KZ 398 7 KZT;LA 418 856 LAK;LB 422 961 LBP;LC 662 1758 XCD
LI 438 423 CHF;LK 144 94 LKR;LR 430 231 LRD;LS 426 266 LSL;LT 440 370 EUR;LU 442 352 EUR
LV 428 371 EUR;LY 434 218 LYD;MA 504 212 MAD;MC 492 377 EUR;MD 498 373 MDL;ME 499 382 EUR
MG 450 261 MGA;MH 584 692 USD;MK 807 389 MKD;ML 466 223 XOF;MM 104 95 MMK;MN 496 976 MNT
MO 446 853 MOP;MR 478 222 MRU;MT 470 356 EUR;MU 480 230 MUR;MV 462 960 MVR;MW 454 265 MWK
MX 484 52 MXN;MY 458 60 MYR;MZ 508 258 MZN;NA 516 264 NAD;NC 540 687 XPF;NE 562 227 XOF
NG 566 234 NGN;NI 558 505 NIO;NL 528 31 EUR;NO 578 47 NOK;NP 524 977 NPR;NR 520 674 AUD
NZ 554 64 NZD;OM 512 968 OMR;PA 591 507 PAB;PE 604 51 PEN;PF 258 689 XPF;PG 598 675 PGK
PH 608 63 PHP;PK 586 92 PKR;PL 616 48 PLN;PR 630 1 USD;PS 275 970 ILS;PT 620 351 EUR;PW 585 680 USD
PY 600 595 PYG;QA 634 974 QAR;RO 642 40 RON;RS 688 381 RSD;RU 643 7 RUB;RW 646 250 RWF
SA 682 966 SAR;SB 90 677 SBD;SC 690 248 SCR;SD 729 249 SDG;SE 752 46 SEK;SG 702 65 SGD
SI 705 386 EUR;SK 703 421 EUR;SL 694 232 SLL;SM 674 378 EUR;SN 686 221 XOF;SO 706 252 SOS
SR 740 597 SRD;SS 728 211 SSP;ST 678 239 STN;SV 222 503 USD;SY 760 963 SYP;SZ 748 268 SZL
TD 148 235 XAF;TG 768 228 XOF;TH 764 66 THB;TJ 762 992 TJS;TL 626 670 USD;TM 795 993 TMT
TN 788 216 TND;TO 776 676 TOP;TR 792 90 TRY;TT 780 1868 TTD;TV 798 688 AUD;TW 158 886 TWD
TZ 834 255 TZS;UA 804 380 UAH;UG 800 256 UGX;US 840 1 USD;UY 858 598 UYU;UZ 860 998 UZS;VA 336 39 EUR
VC 670 1784 XCD;VE 862 58 VES;VN 704 84 VND;VU 548 678 VUV;WS 882 685 WST;YE 887 967 YER
ZA 710 27 ZAR;ZM 894 260 ZMW;ZW 716 263 USD`;

const names = new Intl.DisplayNames('en', { type: 'region' });

/**
 * Rows end at a semicolon or a line break. `trim` matters: the line break after the opening
 * backtick would otherwise give an empty row, and `names.of('')` throws a RangeError, so the
 * module wouldn't load. As an example, "AU 36 61 AUD" becomes id "36", name "Australia", iso_code
 * "au", phone_code "61" and currency "AUD".
 */
export const countries = TABLE.trim()
  .split(/[;\n]/)
  .map((row) => {
    // All columns stay text. Ids have no leading zeros, so Afghanistan is "4" and not "004".
    const [code = '', id = '', phone_code = '', currency = ''] = row.split(' ');
    return { id, name: names.of(code) ?? code, iso_code: code.toLowerCase(), phone_code, currency };
  })
  .sort((a, b) => a.name.localeCompare(b.name, 'en'));

/**
 * Keyed by the app's own country constants. Other countries have no entry, so a lookup gives
 * undefined.
 */
export const states = {
  [UserConstants.AUSTRALIA_CODE]: [
    'Australian Capital Territory',
    'New South Wales',
    'Northern Territory',
    'Queensland',
    'South Australia',
    'Tasmania',
    'Victoria',
    'Western Australia',
  ],
  [CountryModel.USA]: CountryModel.USA_STATES,
};

/**
 * Compares strictly with text: the number 36 or an unknown id gives undefined.
 */
export const countryOf = (id: string) => countries.find((country) => country.id === id);

/**
 * Building a number format is slow compared with a map lookup, and prices need signs often.
 */
const signs = new Map<string, string>();

/**
 * The narrow symbol drops the country prefix: AUD gives "$" and not "A$", so different currencies
 * can share a sign. A malformed code, such as an empty one, makes `Intl.NumberFormat` throw a
 * RangeError.
 */
export function signOf(currency: string): string {
  let sign = signs.get(currency);
  if (sign === undefined) {
    const format = new Intl.NumberFormat('en', {
      style: 'currency',
      currency,
      currencyDisplay: 'narrowSymbol',
    });
    // The amount is irrelevant: 0 in USD splits into "$", "0", "." and "00", and only the currency
    // part is kept.
    sign = format.formatToParts(0).find(({ type }) => type === 'currency')?.value ?? currency;
    signs.set(currency, sign);
  }
  return sign;
}

/** Currency signs by code, for all currencies in the table. */
export function currencySigns(): Record<string, string> {
  // Many countries share a currency, such as EUR, so the set keeps one of each.
  const codes = [...new Set(countries.map(({ currency }) => currency))].sort();
  return Object.fromEntries(codes.map((code) => [code, signOf(code)]));
}
