/*
 * The exercises built into the app, one per line: name, equipment, level, type of movement, muscles,
 * patterns, planes, drawing and instructions.
 */
const LIBRARY = {
  Legs: `
Barbell back squat|Barbell|Intermediate|Strength|Quadriceps, Glutes|Squat|Sagittal|squat|Rest the bar on your upper back, feet a little wider than your hips. Sit down between your heels, knees over your toes, then drive the floor away and stand tall.
Barbell front squat|Barbell|Advanced|Strength|Quadriceps, Abdominals|Squat|Sagittal|squat|Hold the bar on the front of your shoulders with your elbows high. Go down as far as your chest stays up, and lead with the elbows on the way back.
Goblet squat|Kettlebell|Beginner|Strength|Quadriceps, Glutes|Squat|Sagittal|squat|Hold the kettlebell close to your chest, elbows down. Sit down until your elbows touch the inside of your knees, then push the floor away.
Box squat|Barbell|Intermediate|Strength|Quadriceps, Glutes|Squat|Sagittal|squat|Sit back until you touch the box, stay tight for a moment, and stand up without rocking forward.
Sumo squat|Dumbbell|Beginner|Strength|Adductors, Glutes|Squat|Sagittal, Frontal|squat|Take a wide stance, toes turned out, the dumbbell hanging between your legs. Keep your back upright as you bend and straighten your knees.
Hack squat|Machine|Intermediate|Strength|Quadriceps|Squat|Sagittal||Keep your back flat on the pad, feet in the middle of the plate. Lower under control until your thighs are level, then press up without locking your knees.
Jump squat|Body weight|Intermediate|Power|Quadriceps, Calves|Squat|Sagittal|jump|Drop into a half squat, jump as high as you can, and land softly on your whole foot before you go again.
Wall sit|Body weight|Beginner|Strength|Quadriceps|Squat|Sagittal||Lean against a wall with your knees and hips bent at right angles. Hold, and keep breathing.
Leg press|Machine|Beginner|Strength|Quadriceps, Glutes|Squat|Sagittal||Lower the plate until your knees are well bent but your hips stay on the seat. Press through your heels.
Leg extension|Machine|Beginner|Strength|Quadriceps|Isolation|Sagittal||Straighten your legs, hold for a moment, and lower slowly.
Lying leg curl|Machine|Beginner|Strength|Hamstrings|Isolation|Sagittal||Pull your heels towards your hips without lifting them off the bench, then let the weight down slowly.
Forward lunge|Dumbbell|Beginner|Strength|Quadriceps, Glutes|Lunge|Sagittal|lunge|Step forward and bend both knees until the back one is just off the floor. Push off the front foot to come back.
Reverse lunge|Dumbbell|Beginner|Strength|Glutes, Quadriceps|Lunge|Sagittal|lunge|Step back, lower your back knee straight down, and stand up through the heel of the front foot.
Walking lunge|Dumbbell|Intermediate|Strength|Glutes, Quadriceps|Lunge, Locomotion|Sagittal|lunge|Step from one lunge right into the next one. Take your time, and keep your front knee steady.
Side lunge|Body weight|Beginner|Strength|Adductors, Glutes|Lunge|Frontal||Take a wide step to the side and sit back over that leg while the other one stays straight.
Bulgarian split squat|Dumbbell|Intermediate|Strength|Quadriceps, Glutes|Lunge|Sagittal|lunge|Put your back foot on a bench. Lower until your front thigh is level, your weight on the front heel.
Dumbbell step-up|Dumbbell|Beginner|Strength|Quadriceps, Glutes|Lunge|Sagittal||Put your whole foot on the box and stand up with that leg alone. Lower yourself slowly.
Standing calf raise|Machine|Beginner|Strength|Calves|Isolation|Sagittal||Rise onto your toes as high as you can, hold, and let your heels sink below the edge.
Seated calf raise|Machine|Beginner|Strength|Calves|Isolation|Sagittal||Sit with the pad on your thighs. Lift your heels, hold, and lower them all the way.
Tibialis raise|Body weight|Beginner|Strength|Calves|Isolation|Sagittal||Lean your back against a wall, feet a step in front of it. Pull your toes up as far as they go.`,
  Glutes: `
Barbell hip thrust|Barbell|Intermediate|Strength|Glutes|Hinge|Sagittal|bridge|Rest your shoulder blades on a bench, with the padded bar over your hips. Push your hips up until your body is level, ribs down.
Glute bridge|Body weight|Beginner|Strength|Glutes|Hinge|Sagittal|bridge|Lie on your back, heels close to your hips. Squeeze your glutes and lift your hips until knees, hips and shoulders are in line.
Single-leg glute bridge|Body weight|Intermediate|Strength|Glutes, Hamstrings|Hinge|Sagittal|bridge|Like the glute bridge, but with one leg in the air. Keep both sides of your hips level.
Cable kickback|Cable|Beginner|Strength|Glutes|Isolation|Sagittal||Hold on to the frame and push your leg back without arching your lower back.
Banded side walk|Band|Beginner|Strength|Glutes|Locomotion|Frontal||Put a band around your knees, bend them slightly, and take small steps to the side. Keep the band tight all the time.
Clamshell|Band|Beginner|Mobility|Glutes|Isolation|Transverse||Lie on your side with bent knees, feet together. Open the upper knee without rolling back.`,
  Back: `
Barbell deadlift|Barbell|Advanced|Strength|Hamstrings, Glutes, Lower back|Hinge|Sagittal|hinge|Stand with the bar over the middle of your feet. Grip it, tighten your back, and push the floor away. The bar stays close to your legs.
Trap bar deadlift|Trap bar|Intermediate|Strength|Quadriceps, Glutes, Lower back|Hinge|Sagittal|hinge|Stand in the middle of the bar, grip the handles, chest up, and stand up in one movement.
Romanian deadlift|Barbell|Intermediate|Strength|Hamstrings, Glutes|Hinge|Sagittal|hinge|Start standing, knees soft. Push your hips back until you feel your hamstrings, back flat, then bring them forward again.
Single-leg deadlift|Dumbbell|Intermediate|Balance|Hamstrings, Glutes|Hinge|Sagittal|hinge|Lean forward over one leg and stretch the other out behind you. Keep your hips level and the weight close to your leg.
Good morning|Barbell|Advanced|Strength|Hamstrings, Lower back|Hinge|Sagittal|hinge|With a light bar on your back, push your hips back and lean forward with a flat back. Stand up by bringing your hips forward.
Back extension|Machine|Beginner|Strength|Lower back, Glutes|Hinge|Sagittal||Let your upper body hang, then lift it until you are straight, no further.
Bent-over row|Barbell|Intermediate|Strength|Upper back, Lats|Pull|Sagittal|row|Lean forward with a flat back and pull the bar to your belly. Lower it until your arms are straight.
Single-arm dumbbell row|Dumbbell|Beginner|Strength|Lats, Upper back|Pull|Sagittal|row|Lean on a bench with one hand. Pull the dumbbell to your hip, elbow close to your side.
Seated cable row|Cable|Beginner|Strength|Upper back, Lats|Pull|Sagittal||Sit tall, pull the handle to your belly, and let your shoulder blades come together.
Chest-supported row|Dumbbell|Beginner|Strength|Upper back|Pull|Sagittal||Lie with your chest on a sloping bench and row both dumbbells without lifting off.
Inverted row|Body weight|Intermediate|Strength|Upper back, Biceps|Pull|Sagittal||Hang below a low bar with a straight body, heels on the floor. Pull your chest to the bar.
Lat pulldown|Cable|Beginner|Strength|Lats|Pull|Frontal||Grip the bar wider than your shoulders and pull it to your upper chest. Let it back up slowly.
Pull-up|Body weight|Advanced|Strength|Lats, Biceps|Pull|Frontal|pull|Hang from the bar, palms facing away. Pull until your chin is over it, then lower yourself all the way.
Chin-up|Body weight|Intermediate|Strength|Lats, Biceps|Pull|Sagittal|pull|Hang from the bar, palms facing you, and pull until your chin is over it. No swinging.
Assisted pull-up|Band|Beginner|Strength|Lats, Biceps|Pull|Frontal|pull|Put a foot or knee in the band, then do a normal pull-up.
Straight-arm pulldown|Cable|Beginner|Strength|Lats|Pull|Sagittal||Keep your arms almost straight and your ribs down, and press the bar to your thighs.
Face pull|Cable|Beginner|Strength|Upper back, Shoulders|Pull|Transverse||Pull the rope towards your forehead, elbows high, and turn your hands back at the end.
Barbell shrug|Barbell|Beginner|Strength|Upper back|Isolation|Frontal||Lift your shoulders straight up, hold for a moment, and let them sink.`,
  Chest: `
Barbell bench press|Barbell|Intermediate|Strength|Chest, Triceps|Push|Transverse|bench|Lie with your eyes under the bar and your feet flat on the floor. Lower it to your chest, elbows halfway to your sides, and press it up.
Dumbbell bench press|Dumbbell|Beginner|Strength|Chest, Triceps|Push|Transverse|bench|Press both dumbbells up over your chest and lower them until your elbows are just below the bench.
Incline dumbbell press|Dumbbell|Intermediate|Strength|Chest, Shoulders|Push|Transverse|bench|Set the bench to a low slope. Press straight up, and keep your shoulder blades on the pad.
Close-grip bench press|Barbell|Intermediate|Strength|Triceps, Chest|Push|Sagittal|bench|Grip the bar as wide as your shoulders and keep your elbows close to your sides.
Push-up|Body weight|Beginner|Strength|Chest, Triceps|Push|Transverse|push|Hands a little wider than your shoulders, body straight from head to heels. Lower your chest to the floor and push away.
Knee push-up|Body weight|Beginner|Strength|Chest, Triceps|Push|Transverse||Like the push-up, but from your knees. Hips stay in line with your shoulders.
Decline push-up|Body weight|Intermediate|Strength|Chest, Shoulders|Push|Transverse|push|Put your feet on a bench and do a push-up without letting your back sag.
Dumbbell fly|Dumbbell|Intermediate|Strength|Chest|Isolation|Transverse||With your elbows slightly bent, open your arms until you feel a stretch, then bring them together in a wide arc.
Cable crossover|Cable|Intermediate|Strength|Chest|Isolation|Transverse||Step forward between the pulleys and bring your hands together in front of your hips.
Chest dip|Body weight|Advanced|Strength|Chest, Triceps|Push|Sagittal||Lean forward a little, lower yourself until your shoulders are level with your elbows, and press up.`,
  Shoulders: `
Overhead press|Barbell|Intermediate|Strength|Shoulders, Triceps|Push|Frontal|press|Start with the bar on your collarbones. Press it up past your face until your arms are straight, ribs down.
Seated dumbbell press|Dumbbell|Beginner|Strength|Shoulders, Triceps|Push|Frontal||Sit with your back on the pad and press both dumbbells up until they nearly touch.
Arnold press|Dumbbell|Intermediate|Strength|Shoulders|Push|Frontal, Transverse|press|Begin with your palms towards you and turn them away as you press up.
Push press|Barbell|Advanced|Power|Shoulders, Quadriceps|Push|Sagittal|press|Dip your knees a little and use the push of your legs to drive the bar overhead.
Landmine press|Barbell|Intermediate|Strength|Shoulders, Chest|Push|Sagittal||Hold the end of the bar at your shoulder and press it up and away from you.
Lateral raise|Dumbbell|Beginner|Strength|Shoulders|Isolation|Frontal||Lift your arms to the side until they are level with your shoulders, elbows soft.
Front raise|Dumbbell|Beginner|Strength|Shoulders|Isolation|Sagittal||Lift the dumbbells in front of you to eye level, without leaning back.
Rear delt fly|Dumbbell|Beginner|Strength|Shoulders, Upper back|Isolation|Transverse||Lean forward with a flat back and open your arms out to the sides like wings.
Band pull-apart|Band|Beginner|Mobility|Upper back, Shoulders|Pull|Transverse||Hold a band in front of you and pull it apart until it touches your chest.`,
  Arms: `
Barbell curl|Barbell|Beginner|Strength|Biceps|Isolation|Sagittal|curl|Elbows at your sides, bring the bar up to your shoulders without swinging, and lower it slowly.
Alternating dumbbell curl|Dumbbell|Beginner|Strength|Biceps|Isolation|Sagittal|curl|Curl one arm at a time, turning your palm up on the way.
Hammer curl|Dumbbell|Beginner|Strength|Biceps, Forearms|Isolation|Sagittal|curl|Curl with your thumbs up, elbows still.
Preacher curl|Barbell|Beginner|Strength|Biceps|Isolation|Sagittal||Rest your upper arms on the pad and curl without lifting them.
Triceps pushdown|Cable|Beginner|Strength|Triceps|Isolation|Sagittal||Keep your elbows at your sides and press the rope down until your arms are straight.
Skull crusher|Barbell|Intermediate|Strength|Triceps|Isolation|Sagittal||Lie down, arms up. Bend only your elbows until the bar is just above your forehead, then straighten them.
Overhead triceps extension|Dumbbell|Beginner|Strength|Triceps|Isolation|Sagittal||Hold a dumbbell behind your head with both hands and straighten your arms, keeping your elbows close.
Bench dip|Body weight|Beginner|Strength|Triceps|Push|Sagittal||Hands on the edge of a bench behind you, lower your hips and press up again.
Wrist curl|Dumbbell|Beginner|Strength|Forearms|Isolation|Sagittal||Rest your forearms on your thighs and bend your wrists up and down.`,
  Core: `
Plank|Body weight|Beginner|Core|Abdominals|Brace|Sagittal|plank|Elbows below your shoulders, body in one line. Pull your belly in, and breathe.
Side plank|Body weight|Beginner|Core|Obliques|Brace|Frontal||Lean on one elbow and lift your hips until you are straight from head to feet.
Dead bug|Body weight|Beginner|Core|Abdominals|Brace|Sagittal||On your back, arms and knees up. Reach out with one arm and the opposite leg, keeping your lower back on the floor.
Bird dog|Body weight|Beginner|Core|Abdominals, Lower back|Brace|Sagittal||On hands and knees, reach out with one arm and the opposite leg, keeping your hips level.
Crunch|Body weight|Beginner|Core|Abdominals|Isolation|Sagittal|crunch|Curl your shoulders off the floor, look at your knees, and lower yourself slowly.
Reverse crunch|Body weight|Beginner|Core|Abdominals|Isolation|Sagittal||On your back, bring your knees to your chest and lift your hips off the floor.
Hanging knee raise|Body weight|Intermediate|Core|Abdominals, Hip flexors|Isolation|Sagittal||Hang from a bar and pull your knees up to your chest without swinging.
Russian twist|Medicine ball|Intermediate|Core|Obliques|Rotation|Transverse||Sit back with bent knees and turn your shoulders from side to side, the ball in front of you.
Pallof press|Cable|Beginner|Core|Obliques, Abdominals|Brace|Transverse||Stand side-on to the cable and press the handle away from your chest. Don't let it turn you.
Woodchop|Cable|Intermediate|Core|Obliques|Rotation|Transverse||Pull the handle from high on one side to low on the other, turning hips and shoulders together.
Ab wheel rollout|Ab wheel|Advanced|Core|Abdominals|Brace|Sagittal||From your knees, roll forward as far as you can with a flat back, then pull back.
Mountain climber|Body weight|Beginner|Conditioning|Abdominals, Hip flexors|Locomotion|Sagittal|push|From the top of a push-up, bring your knees to your chest one at a time, quickly but with level hips.`,
  'Full body': `
Kettlebell swing|Kettlebell|Intermediate|Power|Glutes, Hamstrings|Hinge|Sagittal|hinge|Hike the kettlebell back between your legs and snap your hips forward. Your arms only guide it.
Kettlebell clean and press|Kettlebell|Advanced|Power|Shoulders, Glutes|Hinge, Push|Sagittal|press|Bring the kettlebell to your shoulder in one pull, pause, then press it overhead.
Turkish get-up|Kettlebell|Advanced|Balance|Shoulders, Abdominals|Brace, Lunge|Sagittal, Frontal||From lying to standing with the weight over you, step by step, eyes on the kettlebell.
Thruster|Barbell|Advanced|Conditioning|Quadriceps, Shoulders|Squat, Push|Sagittal|press|Do a front squat and press the bar overhead as you come up.
Power clean|Barbell|Advanced|Power|Glutes, Upper back|Hinge|Sagittal||Pull the bar close to your body, jump, and catch it on your shoulders with quick elbows.
Medicine ball slam|Medicine ball|Beginner|Power|Abdominals, Lats|Hinge|Sagittal||Lift the ball over your head and throw it to the floor with your whole body.
Burpee|Body weight|Intermediate|Conditioning|Chest, Quadriceps|Push, Squat|Sagittal|jump|Hands to the floor, jump your feet back, do a push-up, jump your feet back in, and jump up.
Bear crawl|Body weight|Intermediate|Conditioning|Shoulders, Abdominals|Locomotion|Sagittal||Hands and feet on the floor, knees just above it. Walk forward with small steps, back flat.
Farmer's carry|Dumbbell|Beginner|Strength|Forearms, Upper back|Carry|Sagittal||Pick up two heavy weights and walk tall with short steps.
Suitcase carry|Kettlebell|Beginner|Core|Obliques, Forearms|Carry|Frontal||Carry a weight in one hand without leaning to either side.
Sled push|Sled|Intermediate|Conditioning|Quadriceps, Calves|Locomotion|Sagittal||Lean into the sled with straight arms and drive it forward with powerful steps.`,
  Cardio: `
Rowing machine|Machine|Beginner|Conditioning|Upper back, Quadriceps|Pull|Sagittal||Push with your legs, then your back, then your arms. On the way forward, reverse the order.
Exercise bike|Machine|Beginner|Conditioning|Quadriceps|Locomotion|Sagittal||Set the saddle so that your knee stays slightly bent at the lowest point.
Treadmill run|Machine|Beginner|Conditioning|Calves, Hamstrings|Locomotion|Sagittal|run|Run tall with quick, light steps.
Skipping|Rope|Beginner|Conditioning|Calves|Locomotion|Sagittal|jump|Turn the rope from your wrists and jump just high enough for it to pass.
Box jump|Box|Intermediate|Power|Quadriceps, Calves|Squat|Sagittal|jump|Jump onto the box with both feet, land softly, stand up, and step down.
High knees|Body weight|Beginner|Conditioning|Hip flexors, Calves|Locomotion|Sagittal|run|Run on the spot and bring your knees up to your hips.
Battle ropes|Rope|Intermediate|Conditioning|Shoulders, Forearms|Pull|Sagittal||Keep your knees soft and make quick waves, one arm at a time.`,
  Mobility: `
Cat and cow|Body weight|Beginner|Mobility|Lower back|Stretch|Sagittal||On hands and knees, round your back as far as you can, then let it sink. Move in time with your breath.
Hip flexor stretch|Body weight|Beginner|Mobility|Hip flexors|Stretch|Sagittal|lunge|Kneel on one knee, squeeze that glute, and move your hips forward until you feel a pull in front.
Hamstring stretch|Body weight|Beginner|Mobility|Hamstrings|Stretch|Sagittal|hinge|Put one heel in front of you, leg straight, and lean forward from your hips.
Thoracic rotation|Body weight|Beginner|Mobility|Upper back|Rotation|Transverse||On hands and knees, one hand behind your head, turn that elbow up to the ceiling.
Ankle rocks|Body weight|Beginner|Mobility|Calves|Stretch|Sagittal|lunge|One foot in front of the other, push your front knee over your toes with the heel on the floor.
Wall slides|Body weight|Beginner|Mobility|Shoulders, Upper back|Stretch|Frontal||Back and arms against a wall, slide your hands up as far as you can without losing contact.`,
};

/**
 * Splits a column that can hold several names: 'Quadriceps, Glutes' gives two. The separator is a
 * comma with a space, so names joined by a bare comma would stay one name. The default covers a
 * row that ends before this column, where the value is undefined. An empty column gives a list
 * with one empty name, not an empty list, and that name would turn up among the options below.
 * Rows therefore need at least one type, muscle, pattern and plane.
 */
const listed = (text = '') => text.split(', ');

/**
 * Turns the table into one flat list, made once on loading, with the categories and their rows in
 * the order they are written above. The trim matters because each block starts with a line break
 * after the opening quote: without it, the first row of each category would be an exercise with no
 * name. Every remaining line becomes an exercise, so a blank line between rows would add an empty
 * one, and instructions have to stay on a single line however long they are.
 */
export const exerciseLibrary = Object.entries(LIBRARY).flatMap(([category, lines]) =>
  lines
    .trim()
    .split('\n')
    .map((line) => {
      // Columns are read by position, so their order here must match the rows. An exercise without
      // a drawing still needs its place: in 'Sagittal||Keep your back flat' the two bars leave the
      // drawing empty, and with only one bar the instructions would be taken for the drawing. The
      // defaults apply only when a row is too short, since an empty column is already an empty
      // text. Instructions can't contain a bar themselves, because anything after a tenth part is
      // started would be dropped.
      const [
        name = '',
        equipment = '',
        level = '',
        type,
        muscles,
        patterns,
        planes,
        drawing = '',
        text = '',
      ] = line.split('|');
      // The category comes from the key of the block, not from the row, so moving a row to another
      // block changes its body part. Equipment and level stay single texts, while the last four
      // fields become lists. The row for the sumo squat gives category 'Legs', equipment
      // 'Dumbbell', level 'Beginner', drawing 'squat', type with just 'Strength', muscles with
      // 'Adductors' and 'Glutes', patterns with 'Squat', and planes with 'Sagittal' and 'Frontal'.
      // An empty drawing means that there is no pose for the exercise.
      return {
        name,
        category,
        equipment,
        level,
        drawing,
        description: text,
        type: listed(type),
        muscles: listed(muscles),
        patterns: listed(patterns),
        planes: listed(planes),
      };
    }),
);

/**
 * The same texts as the category of each exercise, so the two can be compared directly. They keep
 * the order in which the blocks are written, from 'Legs' to 'Mobility', and aren't sorted like the
 * options below. A new block adds its body part here without further changes. Keys that look like
 * whole numbers would break that order, because JavaScript lists those first.
 */
export const bodyParts: readonly string[] = Object.keys(LIBRARY);

/**
 * Collects the names that the library really uses, so a new one in a row becomes an option by
 * itself, and a misspelled one becomes an option of its own next to the right one. The set removes
 * repeats, and the sort works on the new array, which leaves the library in its order. For
 * 'planes' the result is Frontal, Sagittal, Transverse; for 'type' it is Balance, Conditioning,
 * Core, Mobility, Power, Strength. Sorting goes by character code, so a name in lower case would
 * come after all the capitalized ones. The library must be built before this is called.
 */
const optionsOf = (field: 'type' | 'muscles' | 'patterns' | 'planes') =>
  [...new Set(exerciseLibrary.flatMap((exercise) => exercise[field]))].sort();

/** The options for classifying an exercise, by field name. */
export const exerciseOptions = {
  qz_type_of_movement: optionsOf('type'),
  qz_primary_muscles: optionsOf('muscles'),
  qz_movement_patterns: optionsOf('patterns'),
  qz_plan_movements: optionsOf('planes'),
} as const;
