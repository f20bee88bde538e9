/*
 * Turns a table of common foods, held in the source as text, into a typed list that is ready once
 * the module is imported. Each row is cut at its bars into a name, figures for 100 g and optional
 * household units; the figures become numbers keyed by nutrient, and the unit texts become pairs
 * of name and weight. The shared nutrient list decides which column gets which key, so it must
 * match the table's columns in order and number. Rows aren't validated: a malformed figure ends up
 * as NaN and raises no error.
 */
import { NUTRIENTS } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Nutrients } from '../../src/app/nutrition/foods/nutrients.ts';

/*
 * The foods available to every business, one per line: the nutrients in 100 g, in the order below, and the weight of common
 * units in grams.
 *
 * name|kcal|protein|carbohydrates|sugar|fat|saturated fat|fibre|sodium in mg|units
 */
const LIBRARY = `
Oats, rolled, dry|379|13.15|67.7|0.99|6.52|1.11|10.1|6|cup 81, tablespoon 6
Oats, steel cut, dry|379|13.2|67.7|1|6.5|1.1|10.1|4|cup 160
Oat bran, raw|246|17.3|66.2|1.5|7|1.3|15.4|4|cup 94
Oat flour|404|14.7|65.7|0.8|9.1|1.6|6.5|19|cup 104
Oatmeal, cooked with water|71|2.5|12|0.3|1.5|0.3|1.7|4|cup 234
Oatcake, rough|449|10|60|3.1|18.3|4|7.5|800|piece 13
Muesli, with dried fruit and nuts|363|9.7|66|24|7|1.2|7.5|50|cup 85
Granola, with nuts and honey|489|13.7|53.9|19.8|24.3|4|8.9|26|cup 122
Cornflakes|357|7.5|84.1|9.5|0.4|0.1|3.3|729|cup 28
Bran flakes|328|10.6|80.4|18.7|2.2|0.4|18.3|557|cup 40
Puffed rice cereal|402|6.3|89.8|0|0.5|0.1|1.7|3|cup 14
Wheat biscuit cereal|358|12|69|4.4|2|0.6|10|110|biscuit 19
White rice, cooked|130|2.69|28.17|0.05|0.28|0.08|0.4|1|cup 158
White rice, dry|365|7.13|79.95|0.12|0.66|0.18|1.3|5|cup 185
Brown rice, cooked|123|2.74|25.58|0.24|0.97|0.26|1.6|4|cup 202
Brown rice, dry|367|7.54|76.25|0.66|3.2|0.59|3.6|5|cup 185
Basmati rice, cooked|121|3.5|25.2|0.1|0.4|0.1|0.4|1|cup 163
Wild rice, cooked|101|3.99|21.34|0.73|0.34|0.05|1.8|3|cup 164
Quinoa, cooked|120|4.4|21.3|0.87|1.92|0.23|2.8|7|cup 185
Quinoa, dry|368|14.12|64.16|2.7|6.07|0.71|7|5|cup 170
Couscous, cooked|112|3.79|23.22|0.1|0.16|0.03|1.4|5|cup 157
Bulgur, cooked|83|3.08|18.58|0.1|0.24|0.04|4.5|5|cup 182
Pearl barley, cooked|123|2.26|28.22|0.28|0.44|0.09|3.8|3|cup 157
Buckwheat, cooked|92|3.38|19.94|0.9|0.62|0.13|2.7|4|cup 168
Polenta, cooked|70|1.7|15|0.1|0.4|0.1|0.9|2|cup 240
Pasta, white, cooked|158|5.8|30.86|0.56|0.93|0.18|1.8|1|cup 124
Pasta, white, dry|371|13.04|74.67|2.67|1.51|0.28|3.2|6|cup 91
Pasta, wholemeal, cooked|149|5.99|30.07|0.75|1.71|0.24|3.9|4|cup 117
Egg noodles, cooked|138|4.54|25.16|0.4|2.07|0.42|1.2|5|cup 160
Rice noodles, cooked|108|1.79|24.01|0.03|0.2|0.02|1|19|cup 176
Flour, white|364|10.33|76.31|0.27|0.98|0.16|2.7|2|cup 125
Flour, wholemeal|340|13.21|71.97|0.41|2.5|0.43|10.7|2|cup 120
Bread, white|266|8.85|49.42|5.67|3.33|0.7|2.7|490|slice 30
Bread, wholemeal|252|12.45|42.71|4.34|3.5|0.72|6|455|slice 32
Bread, rye|258|8.5|48.3|3.85|3.3|0.63|5.8|603|slice 32
Bread, sourdough|272|10.75|51.88|4.62|2.42|0.53|2.2|602|slice 40
Bagel|264|10.56|52.38|5.1|1.3|0.37|1.6|422|medium 105
Pita bread, wholemeal|262|9.8|55.89|2.87|1.71|0.33|6.1|421|piece 64
Wheat tortilla|304|8|50|2.5|7.7|2|3|650|medium 49
Crispbread, rye|366|7.9|82.2|1.1|1.3|0.15|16.5|410|piece 10
Rice cake, unsalted|387|8.2|81.5|0.9|2.8|0.57|4.2|29|piece 9
Croissant|406|8.2|45.8|11.26|21|11.66|2.6|384|medium 57
Pancake|227|6.4|28.3|5|9.7|2.12|0.8|439|medium 38
Popcorn, air-popped|387|12.94|77.78|0.87|4.54|0.64|14.5|8|cup 8

Chicken breast, raw|120|22.5|0|0|2.62|0.56|0|45|piece 170
Chicken breast, grilled|165|31.02|0|0|3.57|1.01|0|74|piece 120
Chicken thigh, skinless, roasted|209|25.94|0|0|10.88|3.03|0|88|thigh 52
Chicken drumstick, skinless, roasted|172|28.29|0|0|5.66|1.48|0|95|drumstick 44
Chicken liver, cooked|167|24.46|0.87|0|6.51|2.06|0|76|
Turkey breast, roasted|147|30.13|0|0|2.08|0.59|0|99|slice 28
Turkey mince, cooked|203|27.37|0|0|10.4|2.63|0|78|
Beef mince, 5% fat, cooked|193|29.17|0|0|7.58|3.3|0|86|
Beef mince, 10% fat, cooked|217|26.11|0|0|11.75|4.62|0|68|
Beef sirloin steak, lean, grilled|183|29.3|0|0|6.4|2.4|0|64|steak 200
Beef jerky|410|33.2|11|9|25.6|10.85|1.8|1785|piece 20
Lamb leg, lean, roasted|191|28.3|0|0|7.74|2.76|0|68|slice 28
Lamb loin chop, lean, grilled|216|29.99|0|0|9.73|3.48|0|84|chop 46
Pork tenderloin, roasted|143|26.17|0|0|3.51|1.2|0|57|slice 28
Pork loin, lean, roasted|209|28.62|0|0|9.63|3.51|0|58|slice 28
Venison, roasted|158|30.21|0|0|3.19|1.25|0|54|
Ham, cooked, lean|107|18.2|0.9|0.9|3.4|1.1|0|945|slice 28
Bacon, grilled|541|37.04|1.43|0|41.78|13.74|0|2310|rasher 8
Pork sausage, grilled|339|19.43|0|0|28.36|9.15|0|749|sausage 75
Salami|407|22.58|1.6|0|33.72|11.89|0|2260|slice 10

Salmon fillet, baked|206|22.1|0|0|12.35|2.5|0|61|fillet 150
Salmon, smoked|117|18.28|0|0|4.32|0.93|0|672|slice 20
Salmon, tinned, drained|138|23.08|0|0|5.02|0.86|0|381|
Tuna steak, grilled|130|29.15|0|0|0.59|0.21|0|54|steak 170
Tuna, tinned in water, drained|116|25.51|0|0|0.82|0.23|0|338|tin 120
Tuna, tinned in oil, drained|198|29.13|0|0|8.21|1.53|0|416|tin 120
Cod, baked|105|22.83|0|0|0.86|0.17|0|78|fillet 180
Haddock, baked|90|19.99|0|0|0.55|0.11|0|261|fillet 150
Snapper, baked|128|26.3|0|0|1.72|0.37|0|57|fillet 170
Tilapia, baked|128|26.15|0|0|2.65|0.94|0|56|fillet 87
Trout, baked|168|23.8|0|0|7.38|1.65|0|61|fillet 71
Mackerel, baked|262|23.85|0|0|17.81|4.18|0|83|fillet 88
Sardines, tinned in oil, drained|208|24.62|0|0|11.45|1.53|0|307|tin 92
Prawns, cooked|99|23.98|0.2|0|0.28|0.06|0|111|medium 6
Mussels, steamed|172|23.8|7.39|0|4.48|0.85|0|369|
Crab, cooked|83|17.88|0|0|0.74|0.2|0|395|

Egg, whole, raw|143|12.56|0.72|0.37|9.51|3.13|0|142|medium 50
Egg, boiled|155|12.58|1.12|1.12|10.61|3.27|0|124|medium 50
Egg white, raw|52|10.9|0.73|0.71|0.17|0|0|166|egg white 33
Egg yolk, raw|322|15.86|3.59|0.56|26.54|9.55|0|48|yolk 17
Scrambled eggs|149|9.99|1.61|1.39|10.98|3.33|0|145|egg 61
Omelette, plain|154|10.57|0.64|0.31|11.66|3.32|0|155|egg 61
Milk, whole|61|3.15|4.8|4.8|3.25|1.87|0|43|cup 244, tablespoon 15
Milk, 2% fat|50|3.3|4.8|4.8|1.98|1.26|0|47|cup 244, tablespoon 15
Milk, skimmed|34|3.37|4.96|4.96|0.08|0.06|0|42|cup 245, tablespoon 15
Oat milk, unsweetened|45|1|7|3.5|1.5|0.2|0.8|40|cup 240
Oat milk, with calcium and vitamin D added, barista blend|57|1|6.6|3.4|3|0.3|0.8|40|cup 240
Almond milk, unsweetened|15|0.6|0.3|0|1.2|0.1|0.2|72|cup 240
Soy milk, unsweetened|33|2.86|1.74|0.41|1.61|0.21|0.5|37|cup 243
Coconut milk, tinned|197|2.02|2.81|2|21.33|18.92|0|13|cup 226
Yoghurt, plain, whole milk|61|3.47|4.66|4.66|3.25|2.1|0|46|cup 245, tablespoon 15
Yoghurt, plain, low-fat|63|5.25|7.04|7.04|1.55|1|0|70|cup 245, tablespoon 15
Fruit yoghurt, low-fat|99|3.98|18.64|18.64|1.15|0.74|0|53|pot 150
Greek yoghurt, 0% fat|59|10.19|3.6|3.24|0.39|0.12|0|36|pot 170, tablespoon 15
Greek yoghurt, 2% fat|73|9.95|3.94|3.56|1.92|1.23|0|34|pot 170, tablespoon 15
Greek yoghurt, whole milk|97|9|3.98|3.98|5|2.4|0|35|pot 170, tablespoon 15
Skyr, plain|63|11|4|4|0.2|0.1|0|40|pot 170
Kefir|43|3.79|4.77|4.61|1.02|0.66|0|40|cup 243
Quark, low-fat|67|12|4|4|0.2|0.1|0|40|tablespoon 20
Cottage cheese, 2% fat|81|10.45|4.76|4|2.27|1.24|0|308|cup 226
Cottage cheese, creamed|98|11.12|3.38|2.67|4.3|1.72|0|315|cup 210
Cheddar|403|22.87|3.37|0.48|33.31|18.87|0|653|slice 28
Edam|357|24.99|1.43|1.43|27.8|17.57|0|812|slice 28
Gouda|356|24.94|2.22|2.22|27.44|17.61|0|819|slice 28
Mozzarella|299|22.17|2.4|1.03|22.14|13.15|0|486|slice 28
Feta|265|14.21|3.88|3.88|21.49|13.3|0|1139|cube 17
Halloumi|321|22|2|2|25|17|0|1100|slice 25
Parmesan|392|35.75|3.22|0.11|25|14.85|0|1175|tablespoon 5
Ricotta, part skimmed|138|11.39|5.14|0.31|7.91|4.93|0|99|cup 246
Brie|334|20.75|0.45|0.45|27.68|17.41|0|629|slice 28
Camembert|300|19.8|0.46|0.46|24.26|15.26|0|842|wedge 38
Cream cheese|350|6.15|5.52|3.76|34.44|20.21|0|314|tablespoon 15
Cream, whipping|340|2.84|2.74|2.74|36.08|23.03|0|27|tablespoon 15
Sour cream|198|2.44|4.63|3.41|19.35|10.14|0|31|tablespoon 12
Butter|717|0.85|0.06|0.06|81.11|51.37|0|643|tablespoon 14, teaspoon 5
Ghee|876|0.28|0|0|99.48|61.92|0|2|tablespoon 13
Ice cream, vanilla|207|3.5|23.6|21.22|11|6.79|0.7|80|scoop 66
Whey protein powder|402|80|7|5|6|3|0|200|scoop 30
Casein protein powder|358|80|6|2|1.5|0.8|1|300|scoop 33
Pea protein powder|381|80|4|0|5|1|3|1000|scoop 30

Tofu, firm|144|17.27|2.78|0.6|8.72|1.26|2.3|14|slice 84
Tofu, silken|55|4.8|2.4|1.3|2.7|0.4|0.1|5|slice 84
Tempeh|192|20.29|7.64|0|10.8|2.54|0|9|slice 30
Edamame, cooked|121|11.91|8.91|2.18|5.2|0.62|5.2|6|cup 155
Soya beans, cooked|172|18.21|8.36|3|8.97|1.3|6|1|cup 172
Lentils, cooked|116|9.02|20.13|1.8|0.38|0.05|7.9|2|cup 198
Lentils, red, dry|358|23.91|63.1|0|2.17|0.38|10.8|7|cup 192
Split peas, cooked|118|8.34|21.1|2.9|0.39|0.05|8.3|2|cup 196
Chickpeas, cooked|164|8.86|27.42|4.8|2.59|0.27|7.6|7|cup 164
Chickpeas, tinned, drained|139|7.05|22.53|4|2.77|0.29|6.4|246|cup 152
Kidney beans, cooked|127|8.67|22.8|0.32|0.5|0.07|6.4|1|cup 177
Black beans, cooked|132|8.86|23.71|0.32|0.54|0.14|8.7|1|cup 172
White beans, cooked|139|9.73|25.09|0.34|0.35|0.09|6.3|6|cup 179
Butter beans, cooked|115|7.8|20.88|2.9|0.38|0.09|7|2|cup 188
Baked beans in tomato sauce|94|4.75|21.14|7.78|0.37|0.07|4.1|343|cup 254
Hummus|166|7.9|14.29|0.3|9.6|1.44|6|379|tablespoon 15
Falafel|333|13.31|31.84|0|17.8|2.38|4.9|294|piece 17

Almonds|579|21.15|21.55|4.35|49.93|3.8|12.5|1|handful 28
Brazil nuts|659|14.32|11.74|2.33|67.1|16.13|7.5|3|medium 5
Cashews|553|18.22|30.19|5.91|43.85|7.78|3.3|12|handful 28
Hazelnuts|628|14.95|16.7|4.34|60.75|4.46|9.7|0|handful 28
Macadamias|718|7.91|13.82|4.57|75.77|12.06|8.6|5|handful 28
Peanuts, roasted|587|24.35|21.26|4.9|49.66|7.72|8.4|6|handful 28
Pecans|691|9.17|13.86|3.97|71.97|6.18|9.6|0|handful 28
Pistachios|560|20.16|27.17|7.66|45.32|5.91|10.6|1|handful 28
Walnuts|654|15.23|13.71|2.61|65.21|6.13|6.7|2|handful 28
Almond butter|614|20.96|18.82|4.43|55.5|4.15|10.3|7|tablespoon 16
Peanut butter|588|25.09|19.56|9.22|50.39|10.33|6|459|tablespoon 16
Chia seeds|486|16.54|42.12|0|30.74|3.33|34.4|16|tablespoon 12
Flaxseed, ground|534|18.29|28.88|1.55|42.16|3.66|27.3|30|tablespoon 7
Hemp seeds, hulled|553|31.56|8.67|1.5|48.75|4.6|4|5|tablespoon 10
Pumpkin seeds|559|30.23|10.71|1.4|49.05|8.66|6|7|tablespoon 9
Sesame seeds|573|17.73|23.45|0.3|49.67|6.96|11.8|11|tablespoon 9
Sunflower seeds|584|20.78|20|2.62|51.46|4.46|8.6|9|tablespoon 9
Tahini|595|17|21.19|0.49|53.76|7.53|9.3|115|tablespoon 15
Coconut, desiccated|660|6.88|23.65|7.35|64.53|57.22|16.3|37|tablespoon 5

Asparagus, cooked|22|2.4|4.11|1.3|0.22|0.05|2|14|spear 15
Aubergine, cooked|35|0.83|8.73|3.2|0.23|0.04|2.5|1|cup 99
Avocado|160|2|8.53|0.66|14.66|2.13|6.7|7|half 68
Beetroot, cooked|44|1.68|9.96|7.96|0.18|0.03|2|77|piece 50
Broccoli, cooked|35|2.38|7.18|1.39|0.41|0.08|3.3|41|cup 156
Broccoli, raw|34|2.82|6.64|1.7|0.37|0.04|2.6|33|cup 91
Brussels sprouts, cooked|36|2.55|7.1|1.74|0.5|0.1|2.6|21|cup 156
Butternut squash, baked|40|0.9|10.49|1.97|0.09|0.02|3.2|4|cup 205
Cabbage, raw|25|1.28|5.8|3.2|0.1|0.03|2.5|18|cup 89
Cabbage, red, raw|31|1.43|7.37|3.83|0.16|0.02|2.1|27|cup 89
Carrot, raw|41|0.93|9.58|4.74|0.24|0.04|2.8|69|medium 61
Carrots, cooked|35|0.76|8.22|3.45|0.18|0.04|3|58|cup 156
Cauliflower, cooked|23|1.84|4.11|2.08|0.45|0.07|2.3|15|cup 124
Cauliflower, raw|25|1.92|4.97|1.91|0.28|0.13|2|30|cup 107
Celery|14|0.69|2.97|1.34|0.17|0.04|1.6|80|stalk 40
Courgette, raw|17|1.21|3.11|2.5|0.32|0.08|1|8|medium 196
Cucumber|15|0.65|3.63|1.67|0.11|0.04|0.5|2|cup 104
Fennel, raw|31|1.24|7.3|3.93|0.2|0.09|3.1|52|cup 87
Garlic|149|6.36|33.06|1|0.5|0.09|2.1|17|clove 3
Green beans, cooked|35|1.89|7.88|3.63|0.28|0.06|3.2|1|cup 125
Kale, raw|35|2.92|4.42|0.99|1.49|0.18|4.1|53|cup 21
Kimchi|15|1.1|2.4|1.06|0.5|0.07|1.6|498|cup 150
Leek, cooked|31|0.81|7.62|2.11|0.2|0.03|1|10|medium 124
Lettuce, cos|17|1.23|3.29|1.19|0.3|0.04|2.1|8|cup 47
Mushrooms, raw|22|3.09|3.26|1.98|0.34|0.05|1|5|cup 70
Olives, black|116|0.84|6.04|0|10.9|2.28|1.6|735|medium 4
Olives, green|145|1.03|3.84|0.54|15.32|2.03|3.3|1556|medium 4
Onion|40|1.1|9.34|4.24|0.1|0.04|1.7|4|medium 110
Parsnips, cooked|71|1.32|17.01|4.8|0.3|0.05|3.6|10|cup 156
Peas, cooked|84|5.36|15.63|5.93|0.22|0.04|5.5|3|cup 160
Pepper, green|20|0.86|4.64|2.4|0.17|0.06|1.7|3|medium 119
Pepper, red|31|0.99|6.03|4.2|0.3|0.03|2.1|4|medium 119
Potato, baked with skin|93|2.5|21.15|1.18|0.13|0.03|2.2|10|medium 173
Potato, boiled|87|1.87|20.13|0.87|0.1|0.03|1.8|4|medium 136
Potato chips, fried|312|3.43|41.44|0.3|14.73|2.34|3.8|210|portion 117
Potato crisps|536|7|52.9|0.22|34.6|10.96|4.8|525|packet 28
Potato mash, with milk and butter|113|1.86|16.94|1.4|4.2|1.8|1.5|317|cup 210
Pumpkin, cooked|20|0.72|4.9|2.08|0.07|0.04|1.1|1|cup 245
Radish|16|0.68|3.4|1.86|0.1|0.03|1.6|39|medium 5
Rocket|25|2.58|3.65|2.05|0.66|0.09|1.6|27|cup 20
Sauerkraut|19|0.91|4.28|1.78|0.14|0.03|2.9|661|cup 142
Spinach, cooked|23|2.97|3.75|0.43|0.26|0.04|2.4|70|cup 180
Spinach, raw|23|2.86|3.63|0.42|0.39|0.06|2.2|79|cup 30
Spring onion|32|1.83|7.34|2.33|0.19|0.03|2.6|16|piece 15
Sweet potato, baked|90|2.01|20.71|6.48|0.15|0.05|3.3|36|medium 114
Sweet potato, boiled|76|1.37|17.72|5.74|0.14|0.04|2.5|27|medium 151
Sweetcorn, cooked|96|3.41|20.98|4.54|1.5|0.2|2.4|1|cob 103
Tomato|18|0.88|3.89|2.63|0.2|0.03|1.2|5|medium 123
Tomatoes, cherry|18|0.88|3.89|2.63|0.2|0.03|1.2|5|medium 17
Tomatoes, tinned|17|0.79|3.47|2.55|0.25|0.03|1.9|115|tin 400
Tomato purée|82|4.32|18.91|12.18|0.47|0.1|4.1|59|tablespoon 16

Apple|52|0.26|13.81|10.39|0.17|0.03|2.4|1|medium 182
Apple purée, unsweetened|42|0.17|11.27|9.39|0.1|0.01|1.1|2|cup 244
Apricot|48|1.4|11.12|9.24|0.39|0.03|2|1|medium 35
Apricots, dried|241|3.39|62.64|53.44|0.51|0.02|7.3|10|medium 7
Banana|89|1.09|22.84|12.23|0.33|0.11|2.6|1|medium 118
Blackberries|43|1.39|9.61|4.88|0.49|0.01|5.3|1|cup 144
Blueberries|57|0.74|14.49|9.96|0.33|0.03|2.4|1|cup 148
Cherries|63|1.06|16.01|12.82|0.2|0.04|2.1|0|medium 8
Clementine|47|0.85|12.02|9.18|0.15|0|1.7|1|medium 74
Cranberries, dried|308|0.17|82.8|72.56|1.09|0.1|5.3|5|tablespoon 8
Date, dried|277|1.81|74.97|66.47|0.15|0|6.7|1|medium 24
Fig, dried|249|3.3|63.87|47.92|0.93|0.14|9.8|10|medium 8
Fig, fresh|74|0.75|19.18|16.26|0.3|0.06|2.9|1|medium 50
Grapefruit|42|0.77|10.66|6.89|0.14|0.01|1.6|0|half 123
Grapes|69|0.72|18.1|15.48|0.16|0.05|0.9|2|cup 151
Kiwi fruit|61|1.14|14.66|8.99|0.52|0.03|3|3|medium 69
Lemon juice|22|0.35|6.9|2.52|0.24|0.04|0.3|1|tablespoon 15
Mango|60|0.82|14.98|13.66|0.38|0.09|1.6|1|cup 165
Melon|34|0.84|8.16|7.86|0.19|0.05|0.9|16|cup 160
Nectarine|44|1.06|10.55|7.89|0.32|0.03|1.7|0|medium 142
Orange|47|0.94|11.75|9.35|0.12|0.02|2.4|0|medium 131
Papaya|43|0.47|10.82|7.82|0.26|0.08|1.7|8|cup 145
Passion fruit|97|2.2|23.38|11.2|0.7|0.06|10.4|28|medium 18
Peach|39|0.91|9.54|8.39|0.25|0.02|1.5|0|medium 150
Pear|57|0.36|15.23|9.75|0.14|0.02|3.1|1|medium 178
Pineapple|50|0.54|13.12|9.85|0.12|0.01|1.4|1|cup 165
Plum|46|0.7|11.42|9.92|0.28|0.02|1.4|0|medium 66
Pomegranate|83|1.67|18.7|13.67|1.17|0.12|4|3|cup 174
Prune|240|2.18|63.88|38.13|0.38|0.09|7.1|2|medium 10
Raisins|299|3.07|79.18|59.19|0.46|0.06|3.7|11|tablespoon 10
Raspberries|52|1.2|11.94|4.42|0.65|0.02|6.5|1|cup 123
Strawberries|32|0.67|7.68|4.89|0.3|0.02|2|1|cup 152, medium 12
Watermelon|30|0.61|7.55|6.2|0.15|0.02|0.4|1|cup 152

Coconut oil|892|0|0|0|99.06|82.48|0|0|tablespoon 14, teaspoon 5
Olive oil|884|0|0|0|100|13.81|0|2|tablespoon 14, teaspoon 5
Rapeseed oil|884|0|0|0|100|7.37|0|0|tablespoon 14, teaspoon 5
Sunflower oil|884|0|0|0|100|10.3|0|0|tablespoon 14, teaspoon 5
Balsamic vinegar|88|0.49|17.03|14.95|0|0|0|23|tablespoon 16
Guacamole|157|2|8.5|1.6|14.2|2|6.2|400|tablespoon 15
Ketchup|101|1.04|27.4|21.28|0.1|0.01|0.3|907|tablespoon 17
Mayonnaise|680|0.96|0.57|0.57|74.85|11.7|0|635|tablespoon 14
Mustard|60|3.74|5.83|0.92|3.34|0.21|4|1104|teaspoon 5
Pesto, basil|422|5|6|2|41.5|7|1.8|900|tablespoon 15
Salsa|29|1.52|6.64|4.01|0.17|0.03|1.9|711|tablespoon 16
Soy sauce|53|8.14|4.93|0.4|0.57|0.07|0.8|5493|tablespoon 16
Honey|304|0.3|82.4|82.12|0|0|0.2|4|tablespoon 21, teaspoon 7
Jam|278|0.37|68.86|48.5|0.07|0.01|1.1|32|tablespoon 20
Maple syrup|260|0.04|67.04|60.46|0.06|0.01|0|12|tablespoon 20
Sugar, white|387|0|99.98|99.8|0|0|0|1|teaspoon 4
Cocoa powder|228|19.6|57.9|1.75|13.7|8.07|37|21|tablespoon 5
Chocolate, dark, 70% cocoa|598|7.79|45.9|23.99|42.63|24.49|10.9|20|square 10
Chocolate, milk|535|7.65|59.4|51.5|29.66|18.51|3.4|79|square 7
Hazelnut chocolate spread|539|6.3|57.5|56.3|30.9|10.6|3|43|tablespoon 19
Digestive biscuit|465|7|62|16|21|10|3.5|600|biscuit 15
Oatmeal biscuit|450|6.2|68.7|24.7|18.1|4.5|2.8|383|biscuit 18
Oat bar with honey and almonds|471|10.1|64.4|28.5|19.8|2.4|5.3|294|bar 21
Protein bar|364|33|35|5|12|6|8|200|bar 60
Pizza with cheese|266|11.39|33.33|3.58|9.69|4.46|2.3|598|slice 107

Apple juice|46|0.1|11.3|9.62|0.13|0.02|0.2|4|cup 248
Beer|43|0.46|3.55|0|0|0|0|4|glass 330
Coconut water|19|0.72|3.71|2.61|0.2|0.18|1.1|105|cup 240
Coffee, black|1|0.12|0|0|0.02|0|0|2|cup 237
Cola|42|0|10.36|9.95|0.25|0|0|3|can 330
Orange juice|45|0.7|10.4|8.4|0.2|0.02|0.2|1|cup 248
Red wine|85|0.07|2.61|0.62|0|0|0|4|glass 147
Sports drink|26|0|6.43|5.23|0|0|0|39|bottle 500
Tea|1|0|0.3|0|0|0|0|3|cup 237
Water|0|0|0|0|0|0|0|4|glass 250`;

/**
 * A household measure of one food, such as a cup or a slice. The figures of a food are for 100 g,
 * so an amount given in units has to go through the weight: two slices of white bread at 30 g are
 * 60 g, which makes 266 × 60 / 100 = 159.6 kcal. A food may have no units at all, as with steamed
 * mussels, and then its amount can only be given by weight.
 */
export interface FoodUnit {
  /**
   * Meaningful only together with its food, so it can't serve as a key for a weight: a cup is 81 g
   * for rolled oats, 160 g for steel cut ones and 28 g for cornflakes. It can consist of several
   * words, as in egg white, but can't contain a comma followed by a space, since that separates
   * units in the table. Some rows use a size instead of an object, such as medium for a banana.
   */
  readonly name: string;
  /**
   * The weight of a single unit. It may be a fraction, as the pattern in unitIn accepts a decimal
   * point, but that pattern takes no minus sign. For a text that doesn't match, it's NaN, which
   * the type number doesn't reveal. Calculations with NaN give NaN and comparisons with it are
   * false, so a mistyped unit shows up only where the weight is used.
   */
  readonly gram: number;
}

/**
 * Greedy matching puts the split at the last space, so a name may itself have spaces: egg white 33
 * gives the name egg white and the weight 33. The first element of the match is the whole text and
 * is skipped. The anchors make the entire text count, so slice 30 g or a bare cup doesn't match;
 * exec then returns null, the empty array takes its place, and the result is an empty name with a
 * weight of NaN. A trailing space breaks the match too.
 */
function unitIn(text: string): FoodUnit {
  const [, name = '', gram] = /^(.+) ([\d.]+)$/.exec(text) ?? [];
  return { name, gram: Number(gram) };
}

/** Reads a list of nutrients in the order of `NUTRIENTS`. */
export const nutrientsIn = (figures: readonly (number | string | undefined)[]) =>
  Object.fromEntries(NUTRIENTS.map((name, at) => [name, Number(figures[at])])) as Nutrients;

/**
 * Built once, when the module is first imported, and then shared: importers get the same array and
 * objects, so anything that changes an entry changes it for the others too. Foods keep the order
 * of the table. The text starts with a line break and has blank lines between its groups, and
 * filter(Boolean) drops the empty strings these produce. Without it, each would become a food with
 * an empty name, NaN for its nutrients and no units. A separating line must be truly empty, since
 * one with a space in it is truthy and would stay.
 */
export const foodLibrary = LIBRARY.split('\n')
  .filter(Boolean)
  .map((line) => {
    // Splitting at the bar leaves commas alone, so a name such as Oats, rolled, dry stays whole.
    // Taking the name off the front moves the figures down by one: index 0 is then the first
    // nutrient, which both nutrientsIn and the lookup of the units count on. The figures are still
    // text here. The default for the name never applies, as split returns at least one element. A
    // name or unit can't contain a bar itself, as there is no way to escape it.
    const [name = '', ...figures] = line.split('|');
    // The units stand right behind the last nutrient, so their position follows from the length of
    // NUTRIENTS. For rolled oats, with eight nutrients, it is index 8 and holds cup 81, tablespoon
    // 6. A nutrient added to NUTRIENTS needs its column in every row, in front of the units;
    // otherwise the units text would be read as that nutrient, giving NaN, and this would find
    // nothing. The value is an empty string for a row that ends in a bar, and undefined for one
    // that stops before it.
    const units = figures[NUTRIENTS.length];
    // The units can be passed along because nutrientsIn goes through NUTRIENTS and not through the
    // figures, so it never reaches them. A figure left out shifts the rest: without its fibre
    // value of 0, Feta would get 1139 as fibre, cube 17 as sodium, which is NaN, and no units. Two
    // bars with nothing between them keep the columns in place, but the empty text converts to 0
    // and so can't be told from a real zero.
    const nutrients = nutrientsIn(figures);
    // Sodium is in milligrams in the table and in grams in the result: Feta's 1139 becomes 1.139.
    // The converted value has to come after the spread, as the later property wins; the other way
    // round, the milligrams would stay. The conversion happens here and not in nutrientsIn, so
    // other callers of that function get sodium in whatever unit they pass in. An empty or absent
    // units column gives an empty array, so the list can be looped over without a check.
    return {
      name,
      nutrients: { ...nutrients, sodium: nutrients.sodium / 1000 },
      units: units ? units.split(', ').map(unitIn) : [],
    };
  });
