/** What the demo shop sells, by leaf category. */
export interface Kind {
  /** the names of up to three categories */
  category: string
  /** its picture */
  icon: string
  /** "瓶 提6 箱24": base unit and assist units with their base units; "kg ~箱12.5": an auxiliary unit */
  units: string
  brands: string
  /** "name size price"; one with a star comes in the kind's specifications */
  goods: string
  /** "口味:原味,香辣;包装:袋装,罐装" */
  specs?: string
}

export const CATALOGUE: Kind[] = [
  { category: '粮油/米面/大米', icon: 'cooked-rice', units: '袋', brands: '金穗 稻乡里', goods: '东北长粒香大米 25kg 138|五常稻花香大米 10kg 99.8|珍珠圆粒米 10kg 56|糯米 5kg 32.5' },
  { category: '粮油/米面/面粉', icon: 'sheaf-of-rice', units: '袋 捆4', brands: '金穗 麦田匠', goods: '高筋面包粉 5kg 36|中筋饺子粉 10kg 52|低筋蛋糕粉 2.5kg 21.8|全麦粉 5kg 33' },
  { category: '粮油/米面/挂面', icon: 'steaming-bowl', units: '把 箱20', brands: '麦田匠 老灶台', goods: '鸡蛋挂面 800g 6.9|龙须面 500g 4.5|荞麦面 500g 7.8*|热干面 1kg 9.6', specs: '宽度:细面,宽面' },
  { category: '粮油/食用油', icon: 'olive', units: '桶 箱4', brands: '金穗 禾味坊', goods: '一级大豆油 5L 59.9|压榨花生油 5L 138|浓香菜籽油 5L 76.5|特级初榨橄榄油 750ml 68|玉米胚芽油 4L 62' },
  { category: '粮油/杂粮豆类', icon: 'beans', units: 'kg 袋25', brands: '田间来 稻乡里', goods: '东北黄豆 散装 7.2|绿豆 散装 11.5|红小豆 散装 12.8|小米 散装 9.6|黑米 散装 10.9' },
  { category: '调味品/酱油醋', icon: 'sake', units: '瓶 箱12', brands: '老灶台 禾味坊', goods: '特级生抽 500ml 9.9|草菇老抽 500ml 10.8|三年陈酿香醋 500ml 8.5|白米醋 420ml 5.2|蒸鱼豉油 450ml 11.9' },
  { category: '调味品/酱料', icon: 'jar', units: '瓶 箱15', brands: '老灶台 红掌柜', goods: '香辣牛肉酱 210g 12.8*|郫县豆瓣 1kg 15.6|黄豆酱 800g 10.5|番茄沙司 3.2kg 32|芝麻酱 1kg 29.8', specs: '辣度:微辣,中辣,特辣' },
  { category: '调味品/香辛料', icon: 'hot-pepper', units: '袋 箱20', brands: '红掌柜 田间来', goods: '四川青花椒 500g 48|八角 500g 39|干辣椒段 1kg 36.5|白胡椒粉 454g 45|孜然粉 500g 28' },
  { category: '调味品/盐糖味精', icon: 'salt', units: '袋 箱40', brands: '海晶 禾味坊', goods: '加碘精制盐 400g 2.2|绵白糖 1kg 8.6|单晶冰糖 1kg 11.2|鸡精 1kg 21|味精 1kg 16.5' },
  { category: '调味品/火锅底料', icon: 'pot-of-food', units: '袋 箱24', brands: '红掌柜 渝城记', goods: '牛油火锅底料 500g 18.8*|菌汤火锅底料 200g 9.9|番茄火锅底料 200g 9.5|酸菜鱼调料 300g 8.8', specs: '辣度:微辣,中辣,特辣' },
  { category: '酒水饮料/水/饮用水', icon: 'droplet', units: '瓶 提12 箱24', brands: '清泉 晨露', goods: '饮用天然水 550ml 1.2|饮用天然水 1.5L 2.6|天然矿泉水 570ml 1.8|苏打水 400ml 2.9' },
  { category: '酒水饮料/饮料/碳酸饮料', icon: 'cup-with-straw', units: '瓶 箱24', brands: '沁爽 晨露', goods: '可乐 500ml 2.5|橙味汽水 500ml 2.5|盐汽水 600ml 2.2|气泡水 480ml 3.6*', specs: '口味:白桃,青柠,葡萄' },
  { category: '酒水饮料/饮料/茶饮料', icon: 'bubble-tea', units: '瓶 箱15', brands: '云顶 沁爽', goods: '冰红茶 500ml 2.6|茉莉蜜茶 500ml 2.8|无糖乌龙茶 500ml 3.8|港式奶茶 400ml 4.9' },
  { category: '酒水饮料/饮料/果汁', icon: 'tangerine', units: '瓶 箱12', brands: '果然鲜 晨露', goods: '鲜榨橙汁 1L 12.8|苹果汁 1L 9.9|椰子汁 1.25L 11.5|酸梅汤 1L 7.9' },
  { category: '酒水饮料/酒类/啤酒', icon: 'beer-mug', units: '听 提6 箱24', brands: '北岭 麦浪', goods: '原浆啤酒 500ml 5.2|纯生啤酒 500ml 4.6|小麦白啤 330ml 6.5|黑啤 500ml 7.2' },
  { category: '酒水饮料/酒类/白酒', icon: 'amphora', units: '瓶 箱6', brands: '北岭 古窖坊', goods: '清香型白酒 42度 500ml 58|浓香型白酒 52度 500ml 128|高粱酒 60度 2.5L 75|酱香型白酒 53度 500ml 398' },
  { category: '酒水饮料/酒类/葡萄酒', icon: 'wine-glass', units: '瓶 箱6', brands: '云顶 古窖坊', goods: '赤霞珠干红 750ml 88|霞多丽干白 750ml 92|桃红起泡酒 750ml 79' },
  { category: '休闲食品/饼干糕点', icon: 'cookie', units: '袋 箱16', brands: '乐嚼 小满堂', goods: '苏打饼干 400g 9.8*|蛋黄派 500g 16.5|桃酥 400g 13.8|威化饼干 350g 11.2|绿豆糕 300g 15', specs: '口味:原味,芝麻,海苔' },
  { category: '休闲食品/坚果炒货', icon: 'peanuts', units: 'kg 箱10', brands: '乐嚼 田间来', goods: '原味葵花籽 散装 18.6|蒜香花生 散装 16.8|纸皮核桃 散装 39|开口松子 散装 128|夏威夷果 散装 76' },
  { category: '休闲食品/膨化食品', icon: 'french-fries', units: '袋 箱30', brands: '乐嚼 脆田', goods: '薯片 104g 5.9*|虾条 80g 3.6|锅巴 120g 4.2|爆米花 150g 7.9', specs: '口味:原味,番茄,黄瓜,烧烤' },
  { category: '休闲食品/糖果巧克力', icon: 'candy', units: '袋 箱20', brands: '小满堂 脆田', goods: '水果硬糖 500g 14.9|牛轧糖 300g 18.5|黑巧克力 100g 12.6|棉花糖 200g 8.8' },
  { category: '乳品烘焙/牛奶', icon: 'glass-of-milk', units: '盒 箱12', brands: '绿牧场 晨露', goods: '纯牛奶 250ml 3.6|高钙低脂奶 250ml 3.9|鲜牛奶 950ml 15.8|儿童牛奶 190ml 4.2' },
  { category: '乳品烘焙/酸奶黄油', icon: 'butter', units: '盒 箱10', brands: '绿牧场 云顶', goods: '风味酸奶 200g 4.8*|淡味黄油 454g 42|马苏里拉芝士碎 1kg 58|淡奶油 1L 39.8', specs: '口味:原味,草莓,黄桃' },
  { category: '乳品烘焙/面包', icon: 'bread', units: '袋 箱12', brands: '麦田匠 小满堂', goods: '全麦吐司 400g 10.5|手撕面包 500g 14.8|汉堡胚 6个装 9.2' },
  { category: '生鲜/水果/柑橘瓜果', icon: 'watermelon', units: 'kg ~筐12.5', brands: '南山果园 果然鲜', goods: '麒麟西瓜 精品 4.8|赣南脐橙 精选 8.6|砂糖橘 精选 9.9|哈密瓜 精选 7.5' },
  { category: '生鲜/水果/苹果梨', icon: 'red-apple', units: 'kg ~箱9.6', brands: '南山果园 果然鲜', goods: '红富士苹果 80mm 11.8|黄元帅苹果 75mm 9.5|皇冠梨 特级 7.2' },
  { category: '生鲜/水果/热带水果', icon: 'banana', units: 'kg ~箱13', brands: '果然鲜 云顶', goods: '香蕉 A级 5.6|菠萝 去冠 6.2|贵妃芒 特级 15.8|火龙果 红心 12.6' },
  { category: '生鲜/蔬菜/叶菜', icon: 'leafy-green', units: 'kg ~筐8', brands: '田间来', goods: '上海青 净菜 4.2|油麦菜 净菜 5.6|大白菜 毛菜 1.8|菠菜 净菜 6.5|西兰花 精选 8.8' },
  { category: '生鲜/蔬菜/根茎茄果', icon: 'carrot', units: 'kg ~袋20', brands: '田间来', goods: '黄心土豆 150g+ 2.6|胡萝卜 精选 3.2|西红柿 硬果 5.8|紫长茄 精选 4.9|红皮洋葱 中果 2.4|带皮生姜 老姜 11.5' },
  { category: '生鲜/肉禽蛋/猪肉', icon: 'cut-of-meat', units: 'kg ~箱10.25', brands: '绿牧场 北岭', goods: '去皮五花肉 冷鲜 29.8|前腿肉 冷鲜 24.6|精肋排 冷鲜 52|猪里脊 冷鲜 33' },
  { category: '生鲜/肉禽蛋/牛羊肉', icon: 'meat-on-bone', units: 'kg ~箱15', brands: '绿牧场 北岭', goods: '牛腱子 冷鲜 78|肥牛卷 冷冻 62|羔羊腿 冷鲜 69|羊蝎子 冷冻 42' },
  { category: '生鲜/肉禽蛋/禽类', icon: 'poultry-leg', units: 'kg ~箱10', brands: '绿牧场', goods: '琵琶腿 冷冻 15.8|鸡胸肉 冷冻 16.9|鸡翅中 冷冻 42|白条鸭 冷冻 18.6' },
  { category: '生鲜/肉禽蛋/蛋类', icon: 'egg', units: '枚 板30 箱360', brands: '绿牧场 田间来', goods: '鲜鸡蛋 60g 0.65|散养土鸡蛋 50g 1.2|咸鸭蛋 70g 1.8' },
  { category: '冷冻食品/速冻面点', icon: 'dumpling', units: '袋 箱10', brands: '老灶台 小满堂', goods: '速冻水饺 1kg 18.8*|奶黄包 360g 11.9|手抓饼 900g 13.6|黑芝麻汤圆 500g 9.8|小笼包 1kg 19.5', specs: '馅料:猪肉白菜,韭菜鸡蛋,三鲜' },
  { category: '冷冻食品/火锅丸料', icon: 'fish-cake-with-swirl', units: '袋 箱4', brands: '海味家 渝城记', goods: '撒尿牛肉丸 2.5kg 68|鱼豆腐 2.5kg 42|蟹味棒 2kg 38.5|千页豆腐 2.5kg 29' },
  { category: '冷冻食品/水产', icon: 'shrimp', units: 'kg ~箱6', brands: '海味家', goods: '南美白虾 40/50 72|巴沙鱼柳 220g+ 23.8|带鱼段 中段 36|鱿鱼须 净重 39.5|黑虎虾仁 31/40 98' },
  { category: '冷冻食品/冰淇淋', icon: 'soft-ice-cream', units: '支 箱40', brands: '晨露 小满堂', goods: '香草甜筒 70g 2.8|老冰棍 75g 0.9|巧克力脆皮雪糕 80g 3.5*', specs: '口味:巧克力,草莓' },
  { category: '方便速食/方便面', icon: 'spaghetti', units: '桶 箱12', brands: '老灶台 红掌柜', goods: '红烧牛肉面 110g 3.9|酸辣粉 130g 4.8|老坛酸菜面 115g 3.9|自热米饭 300g 15.9*', specs: '口味:鱼香肉丝,宫保鸡丁' },
  { category: '方便速食/罐头榨菜', icon: 'canned-food', units: '罐 箱24', brands: '海味家 渝城记', goods: '午餐肉罐头 340g 14.5|黄桃罐头 425g 8.9|豆豉鲮鱼 227g 16.8|下饭榨菜 80g 1.9' },
  { category: '日用百货/纸品', icon: 'roll-of-paper', units: '提 箱8', brands: '净之家 棉语', goods: '卷纸 10卷 16.9|抽纸 130抽×6包 13.8|厨房用纸 2卷 11.2|擦手纸 200抽×4包 18.5' },
  { category: '日用百货/清洁用品', icon: 'lotion-bottle', units: '瓶 箱12', brands: '净之家 碧净', goods: '洗洁精 1.5kg 10.8|洗衣液 3kg 29.9*|84消毒液 1L 7.5|洁厕灵 500ml 6.9|洗手液 500ml 9.9', specs: '香型:薰衣草,海洋,柠檬;包装:瓶装,袋装' },
  { category: '日用百货/厨房工具', icon: 'cooking', units: '个', brands: '碧净 匠铺', goods: '不锈钢汤勺 大号 15|竹砧板 40cm 39|保鲜盒 三件套 26.8|炒锅 32cm 128*', specs: '颜色:黑色,红色;尺寸:30cm,32cm,34cm' },
  { category: '日用百货/一次性用品', icon: 'takeout-box', units: '包 箱20', brands: '匠铺 棉语', goods: '一次性餐盒 50只 21|一次性筷子 100双 9.8|纸杯 50只 6.5|保鲜膜 30cm×60m 12.9|垃圾袋 加厚 8.8*', specs: '尺寸:45×50cm,60×80cm' },
  { category: '节日礼盒', icon: 'wrapped-gift', units: '盒', brands: '古窖坊', goods: '三十年陈酿酱香型白酒收藏纪念版大礼盒（附收藏证书、水晶醒酒器及紫檀木展示架全套） 500ml×6瓶 1288000|中秋广式月饼礼盒 8枚装 168|坚果年货礼盒 1.5kg 139' },
]
